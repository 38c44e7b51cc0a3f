#pragma once

#include "CmpiManagedInstance.h"
#include "Logger.h"

#include <memory>
#include <mutex>
#include <optional>
#include <vector>

namespace ZMV {

// The instances of one provider, in the order in which they were added, and the answers to the requests for them. It
// owns them. Each operation holds the collection's lock, also while members are asked, results are delivered and the
// object manager is called; only size() and getManagedInstance(index) take none: who walks the members by index keeps
// others from changing the collection meanwhile.
class CmpiManagedInstanceCollection {
public:
    explicit CmpiManagedInstanceCollection(Logger const& logger);
    virtual ~CmpiManagedInstanceCollection();

    bool createInstance(CmpiManagedInstance* instance); // takes it over; true
    // Counts the class as one of the provider's own from now on, though it may have no member.
    void claim(CmpiCpp::CmpiName const& className);
    unsigned int size() const { return static_cast<unsigned int>(_members.size()); }
    CmpiManagedInstance* getManagedInstance(unsigned int index) const; // null beyond the end

    // The first member of exactly this path, host included, visible or not; null or false when there is none.
    CmpiManagedInstance* getManagedInstance(CmpiCpp::CmpiObjectPath const& path);
    bool deleteInstance(CmpiCpp::CmpiObjectPath const& path);

    void clear();
    void cleanup(); // deletes the hidden members

    // The requests. Only visible members answer; the path's host does not count. Lists of properties are ignored here
    // and refused by the association requests, as are roles.
    bool getInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                     CmpiCpp::CmpiObjectPath const& path, char const** properties);
    int enumInstances(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                      CmpiCpp::CmpiObjectPath const& path, char const** properties);
    int enumInstanceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                          CmpiCpp::CmpiObjectPath const& path);

    int referenceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                       CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                       CmpiCpp::CmpiName const& role);
    int references(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                   CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                   CmpiCpp::CmpiName const& role, char const** properties);
    int associatorNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                        CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiName const& resultRole);
    // An end that no member publishes is asked of the object manager, unless its class is one of this collection's own:
    // that request would come back here and wait for ever.
    int associators(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                    CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                    CmpiCpp::CmpiName const& resultRole, char const** properties);

private:
    using Members = std::vector<std::unique_ptr<CmpiManagedInstance>>;
    struct Link; // an association with the ends to which it leads from the path of a request
    class OwnerIndex;

    int _findIndex(CmpiCpp::CmpiObjectPath const& path) const;
    template <class Operation>
    auto locked(char const* exceptionText, Operation const& operation);
    template <class Request>
    int answer(char const* operation, char const* exceptionText, Request const& request);
    template <class Deliver>
    int enumerate(CmpiCpp::CmpiObjectPath const& path, Deliver const& deliver);

    void refuse(CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties) const;
    bool isWanted(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                  char const* where = "") const;
    static std::optional<Link> linkFrom(CmpiCpp::CmpiObjectPath const& path, CmpiManagedInstance& member);
    template <class Visit>
    void forEachLink(CmpiCpp::CmpiObjectPath const& path, Visit const& visit);
    template <class Deliver>
    int deliverReferences(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                          Deliver const& deliver);
    template <class Deliver>
    int deliverEnds(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass, Deliver const& deliver);
    bool deliverOwn(CmpiCpp::CmpiInstanceResult& result, CmpiManagedInstance& owner,
                    CmpiCpp::CmpiName const& resultClass) const;
    bool deliverForeign(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context, Link const& link,
                        CmpiCpp::CmpiObjectPath const& end, CmpiCpp::CmpiName const& resultClass);

    Logger _logger;
    std::mutex _mutex;
    Members _members;
    std::vector<CmpiCpp::CmpiName> _classes; // of every member there ever was, and the claimed ones
};

} // namespace ZMV
