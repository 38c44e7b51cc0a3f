// Clients can exclude single devices from the status of the server. Excluded network ports and power supplies raise no
// alerts either. To exclude a device, clients set the property "Included" to false. This is a property of the
// association between the device and its collection.
#pragma once

#include "Association.h"
#include "CmpiManagedInstanceCollection.h"
#include "DataStore.h"
#include "PolledValue.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace ZMV {

// An additional base class for published devices that clients can exclude. The provider must check isIncluded() itself,
// for example when it calculates the status of its area.
class Includable {
public:
    virtual ~Includable() = default;

    bool isIncluded() const { return _included; }

private:
    friend class InclusionFilter;

    bool _included = true;
};

// The association between a device and its collection, with the property "Included". `Member` is the Role of the
// device. The C++ class of the device must be derived from Includable.
template <Name ClassName, class Member, class Collection>
class MembershipOf : public AssociationOf<ClassName, Member, Collection> {
public:
    using MembershipOf::AssociationOf::AssociationOf;

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        auto const& device = dynamic_cast<Includable const&>(*this->ends().front().localObject());
        instance.addProperty("Included", device.isIncluded());
    }
};

// Stores the choices of clients to include or exclude the devices of a provider. The choices survive a restart and a
// change of the host name. They are written to a data store of the provider, and also to flags in the BMC, which only
// has flags for a limited number of devices.
class InclusionFilter {
public:
    struct Settings {
        char const* store; // the name that is passed to makeDataStore()
        // The association classes that have the property "Included". The device must be the first end of these
        // associations.
        std::vector<CmpiCpp::CmpiName> memberships;
        // These functions of ZMVEVFilters read and write the flags of the BMC.
        int (*readFlags)(std::vector<bool>* flags);
        int (*writeFlags)(std::vector<bool> const& flags);
    };

    InclusionFilter(Logger const& logger, Settings settings) : _logger(logger), _settings(std::move(settings)) {}

    // Includes or excludes each device in the collection, as clients have chosen earlier. Call this function when new
    // devices have been published. If the store contains no choice for a device, this function uses the flag of the BMC
    // and copies it to the store.
    void restoreChoices(CmpiManagedInstanceCollection const& instances);

    // Calls restoreChoices() again if the store could not be opened, or if the last attempt to read the flags has
    // failed. Call this function in each pass. Devices without a choice in the store are included until the flags have
    // been read.
    void retryFailedReads(CmpiManagedInstanceCollection const& instances);

    // Handles the request of a client to change "Included". Returns true if the request has changed the value. Throws:
    // - CMPI_RC_ERR_NOT_SUPPORTED if the class of the instance doesn't have the property "Included"
    // - CMPI_RC_ERR_NOT_FOUND if there is no visible instance with this path
    // - CMPI_RC_ERR_INVALID_PARAMETER if the request doesn't contain a valid value for "Included"
    // - CMPI_RC_ERR_FAILED if the choice can't be stored
    bool modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties);

private:
    void openStore();
    void readFlags();
    // The parameters of the functions below: `key` is the path of a device, which identifies its record in the store.
    // `index` is the position of the device in _devices, and also the position of its flag in the BMC.

    // Returns whether a device must be included, and makes sure that the store and the BMC contain the same choice:
    // - If there is a record for the device, returns its value and copies the value to the flag of the BMC.
    // - If there is no record, returns the value of the flag and adds a record with this value. If the BMC has no flag
    //   for the device, the value is true.
    // - If there is no record and the flags have never been read, only returns whether the device is included now.
    bool reconcileChoice(std::string const& key, size_t index, DataStore::Records& records);
    // Writes the choice of a client to the store and to the BMC.
    void storeChoice(std::string const& key, size_t index, bool included);
    // Changes the flag of a device in the BMC. Does nothing if the BMC has no flag for the device, or if the flags have
    // never been read.
    void writeFlag(size_t index, bool included);

    Logger const _logger;
    Settings const _settings;
    std::unique_ptr<DataStore> _store; // null while the store can't be opened
    bool _isStoreFailureLogged = false;
    std::vector<Includable*> _devices;
    PolledValue<std::vector<bool>> _flags;
};

} // namespace ZMV
