#pragma once

#include "Association.h"

#include <memory>
#include <variant>
#include <vector>

namespace ZMV {

// The instances of one provider, in the order in which they were added, and the answers to the requests for them. It
// owns them. It has no lock: its owner lets in one caller at a time, also while results are delivered.
class CmpiManagedInstanceCollection {
public:
    using Members = std::vector<CmpiManagedInstance*>;

    explicit CmpiManagedInstanceCollection(Logger const& logger);

    bool createInstance(CmpiManagedInstance* instance); // takes it over; true
    unsigned int size() const { return static_cast<unsigned int>(_members.size()); }
    CmpiManagedInstance* getManagedInstance(unsigned int index) const; // null beyond the end
    // Those that were added when the collection had that size, and since: what hangs on a device that comes and goes.
    Members getMembersFrom(unsigned int index) const;

    // The first member of exactly this path, host included, visible or not; null or false when there is none.
    CmpiManagedInstance* getManagedInstance(CmpiCpp::CmpiObjectPath const& path) const;
    bool deleteInstance(CmpiCpp::CmpiObjectPath const& path);

    // What is deleted takes every association with it that ends there.
    void remove(Members const& members);
    void clear();
    void cleanup(); // deletes the hidden members

    // The requests. Only visible members answer; the path's host does not count. Lists of properties are ignored here
    // and refused by the association requests, as are roles.
    bool getInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                     CmpiCpp::CmpiObjectPath const& path, char const** properties) const;
    int enumInstances(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                      CmpiCpp::CmpiObjectPath const& path, char const** properties) const;
    int enumInstanceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                          CmpiCpp::CmpiObjectPath const& path) const;

    int referenceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                       CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                       CmpiCpp::CmpiName const& role) const;
    int references(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                   CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                   CmpiCpp::CmpiName const& role, char const** properties) const;
    int associatorNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                        CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiName const& resultRole) const;
    // The other ends: an instance that is published here, or the path of one that another provider has to be asked for.
    // That is nothing to do under a lock.
    using OtherEnd = std::variant<CmpiCpp::CmpiInstance, CmpiCpp::CmpiObjectPath>;
    std::vector<OtherEnd> associators(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                                      CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                                      CmpiCpp::CmpiName const& resultRole, char const** properties) const;

private:
    void throwIfFiltered(CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                         char const** properties) const;
    void warnOf(char const** properties) const;
    template <class Visit>
    void forEachVisible(CmpiCpp::CmpiObjectPath const& path, Visit const& visit) const;
    template <class Visit>
    void forEachReference(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                          Visit const& visit) const;
    template <class Visit>
    void forEachOtherEnd(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                         Visit const& visit) const;

    Logger const _logger;
    std::vector<std::unique_ptr<CmpiManagedInstance>> _members;
};

} // namespace ZMV
