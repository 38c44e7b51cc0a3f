// Clients may leave single devices out of the consolidated status and of the alerts, by the property "Included" of the
// association that makes a device a member of its collection.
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

// What a published device inherits besides, so that it can be left out.
class Includable {
public:
    virtual ~Includable() = default;

    bool isIncluded() const { return _included; }

private:
    friend class InclusionFilter;

    bool _included = true;
};

// The class of a membership of such devices.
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

// What clients have chosen for the devices of one provider. The provider's data store keeps it, whatever the host is
// called, and so do flags of the BMC for the first devices.
class InclusionFilter {
public:
    // What differs between the providers.
    struct Kind {
        char const* store;                                 // the name of the data store
        std::vector<CmpiCpp::CmpiName> memberships;        // the classes that have "Included", their device first
        int (*readFlags)(std::vector<bool>* flags);        // of ZMVEVFilters, as the next one
        int (*writeFlags)(std::vector<bool> const& flags); // takes as many flags as there are
    };

    InclusionFilter(Logger const& logger, Kind kind) : _logger(logger), _kind(std::move(kind)) {}

    // Gives newly published devices what was chosen for them. The store wins over the flags, from which it takes the
    // devices that it does not know yet.
    void restoreChoices(CmpiManagedInstanceCollection const& instances);

    // Comes with each pass: asks again for a store or flags that could not be read. Until the flags are, devices that
    // the store doesn't know count as included.
    void retryFailedReads(CmpiManagedInstanceCollection const& instances);

    // A client's request; whether it changed a device. Throws status 7 for an instance of another class, 6 when no
    // visible membership has the path, 4 when the request does not set "Included", 1 when the choice can't be kept.
    bool modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties);

private:
    void openStore();
    void readFlags();
    bool choiceOf(std::string const& key, size_t index, DataStore::Records& records);
    void keep(std::string const& key, size_t index, bool included);
    void writeFlag(size_t index, bool included);

    Logger const _logger;
    Kind const _kind;
    std::unique_ptr<DataStore> _store; // null as long as it can't be opened: then no choice can be made
    bool _storeHasFailed = false;
    std::vector<Includable*> _devices;
    PolledValue<std::vector<bool>> _flags;
};

} // namespace ZMV
