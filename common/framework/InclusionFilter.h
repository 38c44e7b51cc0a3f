// Clients may leave single devices out of the consolidated status and of the alerts, by the property "Included" of the
// association that makes a device a member of its collection.
#pragma once

#include "Association.h"
#include "CmpiManagedInstanceCollection.h"
#include "DataStore.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace ZMV {

// What a published device inherits besides, so that it can be left out.
class Includable {
public:
    virtual ~Includable() = default;

    bool isIncluded() const { return _included; }

private:
    friend class InclusionFilter;

    std::atomic<bool> _included = true;
    size_t _index = 0; // among the devices of the provider
};

// The membership of such a device.
class Membership : public Association {
public:
    Membership(Logger const& logger, std::string const& nameSpace, std::string const& className, Reference first,
               Reference second, Includable& device)
        : Association(logger, nameSpace, className, std::move(first), std::move(second)), _device(device)
    {
    }

    Includable& device() { return _device; }

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) override
    {
        instance.addProperty("Included", _device.isIncluded());
    }

private:
    Includable& _device;
};

// A class of memberships that names the device first.
template <Name ClassName>
class MembershipOf : public Membership {
public:
    template <class Device>
    MembershipOf(Logger const& logger, std::string const& nameSpace, Device& device, CmpiManagedInstance& collection)
        : Membership(logger, nameSpace, ClassName.text, {"Member", device}, {"Collection", collection}, device)
    {
    }
};

// What clients have chosen for the devices of one provider. The provider's data store keeps it, and so do flags of the
// BMC for the first devices.
class InclusionFilter {
public:
    // What differs between the providers.
    struct Kind {
        char const* device;                                // as log lines call one
        std::vector<CmpiCpp::CmpiName> memberships;        // the classes that have "Included"
        int (*readFlags)(std::vector<bool>* flags);        // of ZMVEVFilters, as the next one
        int (*writeFlags)(std::vector<bool> const& flags); // takes as many flags as there are
        char const* writeName;                             // as log lines call it
    };

    InclusionFilter(Logger const& logger, Kind const& kind);
    ~InclusionFilter();
    InclusionFilter(InclusionFilter const&) = delete;
    InclusionFilter& operator=(InclusionFilter const&) = delete;

    // Comes first. Without a store a choice lasts as long as the provider.
    void open(std::unique_ptr<DataStore> store);

    // Gives newly published devices what was chosen for them; a hidden one stays included. The store wins over the
    // flags, from which it takes the devices that it does not know yet.
    void restore(CmpiManagedInstanceCollection const& instances);

    // A client's request; whether it changed a device. Throws status 7 for an instance of another class, 6 when no
    // visible membership has the path, 4 when the request does not set "Included".
    bool modifyInstance(CmpiManagedInstanceCollection& instances, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties);

private:
    bool choiceOf(std::string const& key, size_t index);
    Includable& deviceOf(CmpiManagedInstanceCollection& instances, CmpiCpp::CmpiObjectPath const& path,
                         CmpiCpp::CmpiName const& className);
    void keep(Includable& device);
    void store(std::string const& key, bool included);

    Logger _logger;
    Kind const _kind;
    std::unique_ptr<DataStore> _store;
    std::vector<bool> _flags; // none while the BMC could not be read at the start
};

} // namespace ZMV
