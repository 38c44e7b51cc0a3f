/*
 * Stores the published objects in one vector and answers requests by walking through it.
 * Enumerations go through visitInstancesOfClass(). Requests for associations go through
 * visitAssociations(), on which visitAssociatedObjects() builds to reach the opposite ends. The
 * public functions pass in a lambda that delivers or collects each result. Associations are
 * members like other objects and point to their ends in the same vector, so deleteInstance() and
 * cleanup() both leave the deletion to remove(), which also takes out the associations of a
 * removed object.
 */
#include "CmpiManagedInstanceCollection.h"

#include "makeClassLogger.h"

#include <algorithm>
#include <unordered_set>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns whether an object belongs to the class that a client has specified, or to a subclass of it. If the client has
// specified no class, returns true without calling makePath(), because creating a path takes time.
bool matchesClassFilter(CmpiName const& classFilter, auto const& makePath)
{
    return classFilter.empty() || makePath().classPathIsA(ZMVUtil::broker(), classFilter.str());
}

} // namespace

CmpiManagedInstanceCollection::CmpiManagedInstanceCollection(Logger const& logger)
    : _logger(makeClassLogger(logger, "CmpiManagedInstanceCollection"))
{
}

bool CmpiManagedInstanceCollection::createInstance(CmpiManagedInstance* instance)
{
    _members.emplace_back(instance);
    return true;
}

CmpiManagedInstance* CmpiManagedInstanceCollection::getManagedInstance(unsigned int index) const
{
    return index < _members.size() ? _members[index].get() : nullptr;
}

CmpiManagedInstanceCollection::Members CmpiManagedInstanceCollection::getMembersFrom(unsigned int index) const
{
    Members members;
    // An index at or beyond the size gives an empty list, which is the normal result if nothing
    // has been added since the caller noted the size.
    for (auto i = index; i < _members.size(); ++i)
        members.push_back(_members[i].get());
    return members;
}

CmpiManagedInstance* CmpiManagedInstanceCollection::getManagedInstance(CmpiObjectPath const& path) const
{
    // Made once for the whole search, so that the key values of the path are extracted a single
    // time and not for each member.
    SearchedPath const searchedPath(path);
    auto const found =
        std::ranges::find_if(_members, [&](auto const& member) { return member->hasPath(searchedPath); });
    return found == _members.end() ? nullptr : found->get();
}

bool CmpiManagedInstanceCollection::deleteInstance(CmpiObjectPath const& path)
{
    auto* const member = getManagedInstance(path);
    if (!member)
        return false;
    // Goes through remove() instead of erasing the member directly, because associations that
    // point to it would otherwise keep a dangling pointer.
    remove({member});
    return true;
}

void CmpiManagedInstanceCollection::remove(Members const& members)
{
    // A set, because each member and each end of each association is looked up in it.
    std::unordered_set<CmpiManagedInstance const*> const removedMembers(members.begin(), members.end());
    auto const mustBeRemoved = [&](auto const& member) {
        if (removedMembers.contains(member.get()))
            return true;
        // The cast gives null for a member that isn't an association. Such a member is removed
        // only if the caller has listed it.
        auto const* const association = dynamic_cast<Association const*>(member.get());
        return association && std::ranges::any_of(association->ends(), [&](AssociationEnd const& end) {
                   return removedMembers.contains(end.localObject());
               });
    };
    // Check all instances before the first one is deleted, because the check of an association uses the pointers to its
    // ends.
    auto const deleted = std::ranges::stable_partition(_members, std::not_fn(mustBeRemoved));
    // The partition has moved the members that stay to the front, in their old order, and returned
    // the rest as a range at the back. For example, if B is removed from A, B, C and D, the vector
    // holds A, C, D, B, and only the last element is erased here.
    _members.erase(deleted.begin(), deleted.end());
}

void CmpiManagedInstanceCollection::clear()
{
    _members.clear();
}

void CmpiManagedInstanceCollection::cleanup()
{
    // This list holds plain pointers, so dropping the visible members from it deletes nothing. The
    // hidden ones then go to remove() in one call, which needs just one pass over the collection.
    auto hidden = getMembersFrom(0);
    std::erase_if(hidden, [](auto const* member) { return member->visible(); });
    remove(hidden);
}

void CmpiManagedInstanceCollection::throwIfFiltersAreUsed(CmpiName const& role, CmpiName const& resultRole,
                                                          char const** properties) const
{
    // The checks below run in order and the first filter in use throws, so a request with both a
    // role and a property list is rejected for its role. Callers pass an empty name or null for a
    // filter that their kind of request doesn't have.
    auto const throwIf = [this](bool isUsed, char const* warning, char const* message) {
        if (!isUsed)
            return;
        _logger.warn("%s", warning);
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, message);
    };
    throwIf(!role.empty(), "role filter not supported", "role filters not supported");
    throwIf(!resultRole.empty(), "resultRole filter not supported", "resultRole filters not supported");
    throwIf(properties, "property filters not supported!", "property filters not supported");
}

void CmpiManagedInstanceCollection::warnIfPropertiesAreFiltered(char const** properties) const
{
    if (properties)
        _logger.warn("property filters not supported! No exception.");
}

template <class Visit>
void CmpiManagedInstanceCollection::visitInstancesOfClass(CmpiObjectPath const& path, Visit const& visit) const
{
    auto const className = path.getClassName();
    auto const nameSpace = path.getNameSpace();
    for (auto const& member : _members) {
        // The class must be equal, so objects of a subclass aren't visited. The tests use stored
        // data and build no path, which leaves that cost to visit() for the members that pass.
        if (member->getClassName() == className && member->visible() && member->nameSpace() == nameSpace)
            visit(*member);
    }
}

bool CmpiManagedInstanceCollection::getInstance(CmpiInstanceResult& result, CmpiContext const&,
                                                CmpiObjectPath const& path, char const** properties) const
{
    warnIfPropertiesAreFiltered(properties);
    // The paths of the members contain the name of this host, so the path of the client must get
    // the same name before the two can be equal.
    SearchedPath const searchedPath(ZMVUtil::replaceHostName(path));
    for (auto const& member : _members) {
        // The search goes on after a hidden match, because several members can have the same path.
        // If a hidden fan comes before a visible one with that path, the visible one is delivered.
        // getManagedInstance() would stop at the hidden one.
        if (member->hasPath(searchedPath) && member->visible()) {
            result.deliver(member->getInstance());
            return true;
        }
    }
    _logger.warn("instance not found");
    return false;
}

int CmpiManagedInstanceCollection::enumInstances(CmpiInstanceResult& result, CmpiContext const&,
                                                 CmpiObjectPath const& path, char const** properties) const
{
    warnIfPropertiesAreFiltered(properties);
    int count = 0;
    visitInstancesOfClass(path, [&](CmpiManagedInstance const& member) {
        result.deliver(member.getInstance());
        ++count;
    });
    return count;
}

int CmpiManagedInstanceCollection::enumInstanceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                     CmpiObjectPath const& path) const
{
    int count = 0;
    visitInstancesOfClass(path, [&](CmpiManagedInstance const& member) {
        result.deliver(member.getPath());
        ++count;
    });
    return count;
}

template <class Visit>
void CmpiManagedInstanceCollection::visitAssociations(CmpiObjectPath const& path, CmpiName const& resultClass,
                                                      Visit const& visit) const
{
    SearchedPath const searchedPath(ZMVUtil::replaceHostName(path));
    std::unordered_set<CmpiManagedInstance const*> requested; // several devices can have the same path
    for (auto const& member : _members) {
        // Visibility isn't tested here, so a hidden object also counts as found. This keeps the
        // search below from treating its path as one that belongs to another provider.
        if (member->hasPath(searchedPath))
            requested.insert(member.get());
    }
    // If this collection doesn't contain the requested object, another provider may publish it. So compare the path
    // with the ends that belong to other providers.
    auto const isRequested = [&](AssociationEnd const& end) {
        // Ends in this collection are compared by pointer, which is cheap and exact. The path of
        // an end is used only if the end has no local object and no member has the requested path.
        return end.localObject() ? requested.contains(end.localObject())
                                 : requested.empty() && end.path() == searchedPath.path;
    };
    for (auto const& member : _members) {
        auto const* const association = dynamic_cast<Association const*>(member.get());
        if (!association)
            continue;
        // Stops at the first end that matches, so an association is visited once even if more than
        // one of its ends is requested.
        auto const end = std::ranges::find_if(association->ends(), isRequested);
        // The class filter comes last because it may have to build the path of the association.
        // The iterator is compared with the result of another call of ends(), so ends() must
        // return the same container each time.
        if (end != association->ends().end() && association->visible() &&
            matchesClassFilter(resultClass, [&] { return association->getPath(); }))
            visit(*association, *end);
    }
}

int CmpiManagedInstanceCollection::referenceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                  CmpiObjectPath const& path, CmpiName const& resultClass,
                                                  CmpiName const& role) const
{
    // The checks come before the first result is delivered, so a rejected request delivers
    // nothing.
    throwIfFiltersAreUsed(role, {}, nullptr);
    int count = 0;
    visitAssociations(path, resultClass, [&](Association const& association, AssociationEnd const&) {
        result.deliver(association.getPath());
        ++count;
    });
    return count;
}

int CmpiManagedInstanceCollection::references(CmpiInstanceResult& result, CmpiContext const&,
                                              CmpiObjectPath const& path, CmpiName const& resultClass,
                                              CmpiName const& role, char const** properties) const
{
    throwIfFiltersAreUsed(role, {}, properties);
    int count = 0;
    visitAssociations(path, resultClass, [&](Association const& association, AssociationEnd const&) {
        result.deliver(association.getInstance());
        ++count;
    });
    return count;
}

template <class Visit>
void CmpiManagedInstanceCollection::visitAssociatedObjects(CmpiObjectPath const& path, CmpiName const& assocClass,
                                                           Visit const& visit) const
{
    visitAssociations(path, assocClass, [&](Association const& association, AssociationEnd const& requestedEnd) {
        for (auto const& end : association.ends()) {
            // Compares addresses, not paths, because two ends can have equal paths. If the first
            // of two such ends is the requested one, the second is still visited. This needs
            // ends() to return the same elements as in visitAssociations(), not copies.
            if (&end != &requestedEnd)
                visit(end);
        }
    });
}

int CmpiManagedInstanceCollection::associatorNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                   CmpiObjectPath const& path, CmpiName const& assocClass,
                                                   CmpiName const& resultClass, CmpiName const& role,
                                                   CmpiName const& resultRole) const
{
    throwIfFiltersAreUsed(role, resultRole, nullptr);
    int count = 0;
    visitAssociatedObjects(path, assocClass, [&](AssociationEnd const& end) {
        auto const endPath = end.path();
        // The path is needed for the result anyway, so it is made before the filter and reused,
        // unlike in associators(), where the filter makes it only if a class is specified.
        if (!matchesClassFilter(resultClass, [&] { return endPath; }))
            return;
        result.deliver(endPath);
        // Counts deliveries, not different objects: an object that two associations link to the
        // requested one is delivered twice and adds 2.
        ++count;
    });
    return count;
}

std::vector<CmpiManagedInstanceCollection::OtherEnd>
CmpiManagedInstanceCollection::associators(CmpiObjectPath const& path, CmpiName const& assocClass,
                                           CmpiName const& resultClass, CmpiName const& role,
                                           CmpiName const& resultRole, char const** properties) const
{
    throwIfFiltersAreUsed(role, resultRole, properties);
    std::vector<OtherEnd> ends;
    visitAssociatedObjects(path, assocClass, [&](AssociationEnd const& end) {
        if (!matchesClassFilter(resultClass, [&] { return end.path(); }))
            return;
        // The instance of a local object is built now, from its current data, so the result holds
        // no pointers to members and stays usable after the collection changes.
        if (end.localObject())
            ends.emplace_back(end.localObject()->getInstance());
        else
            ends.emplace_back(end.path());
    });
    return ends;
}

} // namespace ZMV
