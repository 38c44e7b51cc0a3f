// Clients can exclude single devices from the status of the server and from alerts. To do so, they set the property
// "Included" of the association between the device and its collection to false.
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

// A further base class for published devices that clients can exclude.
class Includable {
public:
    virtual ~Includable() = default;

    bool isIncluded() const { return _included; }

private:
    friend class InclusionFilter;

    bool _included = true;
};

// An association between a device and its collection, which has the property "Included". `Member` is the Role of the
// device. The class of the device must be derived from Includable.
template <Name ClassName, class Member, class Collection>
class MembershipOf : public AssociationOf<ClassName, Member, Collection> {
public:
    using MembershipOf::AssociationOf::AssociationOf;

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        auto const& device = dynamic_cast<Includable const&>(*this->ends().front().member());
        instance.addProperty("Included", device.isIncluded());
    }
};

// Stores which devices of a provider clients have excluded. These choices survive a restart and a change of the host
// name. They are stored in a data store of the provider. The choices for the first devices are also stored in flags of
// the BMC.
class InclusionFilter {
public:
    struct Settings {
        char const* store; // the name of the data store
        // The association classes that have the property "Included". Their first end must be the device.
        std::vector<CmpiCpp::CmpiName> memberships;
        // Functions of ZMVEVFilters that read and write the flags of the BMC.
        int (*readFlags)(std::vector<bool>* flags);
        int (*writeFlags)(std::vector<bool> const& flags);
    };

    InclusionFilter(Logger const& logger, Settings settings) : _logger(logger), _settings(std::move(settings)) {}

    // Includes or excludes each device among the instances, as clients have chosen before. Call this function when new
    // devices have been published. If the store contains no choice for a device, the flag of the BMC is used and copied
    // to the store.
    void restoreChoices(CmpiManagedInstanceCollection const& instances);

    // Calls restoreChoices() again if the store could not be opened, or if the last attempt to read the flags has
    // failed. Call this function in each pass. Until the flags have been read, devices without a choice in the store
    // are included.
    void retryFailedReads(CmpiManagedInstanceCollection const& instances);

    // Handles the request of a client to change "Included". Returns whether the choice for the device has changed.
    // Throws:
    // - CMPI_RC_ERR_NOT_SUPPORTED if the instance has a class without this property
    // - CMPI_RC_ERR_NOT_FOUND if there is no visible instance with this path
    // - CMPI_RC_ERR_INVALID_PARAMETER if the request doesn't contain a valid value for "Included"
    // - CMPI_RC_ERR_FAILED if the choice can't be stored
    bool modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties);

private:
    void openStore();
    void readFlags();
    // In the functions below, `key` is the path of a device, which is its key in the store. `index` is its position in
    // _devices, which is also the position of its flag in the BMC.

    // Returns whether a device is included. If there is a record for the device, uses it and updates the flag.
    // Otherwise uses the flag and adds a record. A device for which the BMC has no flag is included.
    bool restoreChoice(std::string const& key, size_t index, DataStore::Records& records);
    // Writes the choice of a client to the store and to the BMC.
    void storeChoice(std::string const& key, size_t index, bool included);
    // Updates the flag of a device in the BMC, if the BMC has a flag for it.
    void writeFlag(size_t index, bool included);

    Logger const _logger;
    Settings const _settings;
    std::unique_ptr<DataStore> _store; // null while the store can't be opened
    bool _storeHasFailed = false;
    std::vector<Includable*> _devices;
    PolledValue<std::vector<bool>> _flags;
};

} // namespace ZMV
