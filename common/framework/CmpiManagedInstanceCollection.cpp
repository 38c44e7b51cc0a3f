#include "CmpiManagedInstanceCollection.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"

#include <algorithm>
#include <map>
#include <string>

using namespace CmpiCpp;

namespace ZMV {

namespace {

bool passes(CmpiObjectPath const& path, CmpiName const& classFilter)
{
    return classFilter.empty() || path.classPathIsA(ZMVUtil::broker(), classFilter.str());
}

// The same for equal paths, whatever the order of their keys.
size_t hashOf(CmpiObjectPath const& path)
{
    size_t hash = 0;
    for (unsigned int i = 0; i < path.getKeyCount(); ++i) {
        auto const [name, value] = path.getKeyAt(i);
        if (value.getType() != CMPI_ref) // equal references may be written differently
            hash += std::hash<std::string>()(value.str());
    }
    return hash;
}

} // namespace

struct CmpiManagedInstanceCollection::Link {
    CmpiManagedInstance& association;
    CmpiObjectPath path; // the association's own
    std::vector<CmpiObjectPath> ends;
};

std::optional<CmpiManagedInstanceCollection::Link> CmpiManagedInstanceCollection::linkFrom(CmpiObjectPath const& path,
                                                                                           CmpiManagedInstance& member)
{
    if (auto* const association = dynamic_cast<CmpiManagedInstanceAssociation*>(&member)) {
        auto end = association->getAssociatedPath(path);
        if (end.empty())
            return std::nullopt;
        Link link = {member, member.getPath(), {std::move(end)}};
        return link.path.getNameSpace() == path.getNameSpace() ? std::optional(std::move(link)) : std::nullopt;
    }
    if (auto* const association = dynamic_cast<CmpiManagedInstanceMultiAssociation*>(&member)) {
        if (auto ends = association->getAssociatedPath(path); !ends.empty())
            return Link{member, member.getPath(), std::move(ends)};
    }
    return std::nullopt;
}

// Finds the owners of many ends without a walk over the members for each.
class CmpiManagedInstanceCollection::OwnerIndex {
public:
    explicit OwnerIndex(Members const& members) : _members(members) {}

    CmpiManagedInstance* find(CmpiObjectPath const& end)
    {
        auto const& owners = ownersOf(end.getClassName());
        auto const [first, last] = owners.equal_range(hashOf(end));
        auto const owner = std::find_if(first, last, [&](auto const& entry) { return entry.second->hasPath(end); });
        return owner == last ? nullptr : owner->second;
    }

private:
    using Owners = std::multimap<size_t, CmpiManagedInstance*>; // equal ones in the order of the members

    Owners const& ownersOf(CmpiName const& className)
    {
        auto const [entry, isNew] = _classes.try_emplace(className.str());
        if (isNew) {
            for (auto const& member : _members) {
                if (member->getClassName() == className)
                    entry->second.emplace(hashOf(member->getPath()), member.get());
            }
        }
        return entry->second;
    }

    Members const& _members;
    std::map<std::string, Owners> _classes;
};

CmpiManagedInstanceCollection::CmpiManagedInstanceCollection(Logger const& logger) : _logger(logger)
{
    _logger.appendLogSource(":");
    _logger.appendLogSource("CmpiManagedInstanceCollection");
    _logger.info("cxtor()");
}

CmpiManagedInstanceCollection::~CmpiManagedInstanceCollection()
{
    _logger.info("dxtor()");
}

template <class Operation>
auto CmpiManagedInstanceCollection::locked(char const* exceptionText, Operation const& operation)
{
    std::lock_guard const lock(_mutex);
    try {
        return operation();
    } catch (...) {
        _logger.error("%s", exceptionText);
        throw;
    }
}

// The same for a request that tells how many objects it has delivered.
template <class Request>
int CmpiManagedInstanceCollection::answer(char const* operation, char const* exceptionText, Request const& request)
{
    int const count = locked(exceptionText, request);
    if (count == 0)
        _logger.info("%s() nothing to deliver", operation);
    else
        _logger.info("%s() delivered: %d", operation, count);
    return count;
}

bool CmpiManagedInstanceCollection::createInstance(CmpiManagedInstance* instance)
{
    std::unique_ptr<CmpiManagedInstance> member(instance);
    claim(member->getClassName());

    std::lock_guard const lock(_mutex);
    _members.push_back(std::move(member));
    return true;
}

void CmpiManagedInstanceCollection::claim(CmpiName const& className)
{
    std::lock_guard const lock(_mutex);
    if (std::find(_classes.begin(), _classes.end(), className) == _classes.end())
        _classes.push_back(className);
}

CmpiManagedInstance* CmpiManagedInstanceCollection::getManagedInstance(unsigned int index) const
{
    return index < _members.size() ? _members[index].get() : nullptr;
}

int CmpiManagedInstanceCollection::_findIndex(CmpiObjectPath const& path) const
{
    auto const found =
        std::find_if(_members.begin(), _members.end(), [&](auto const& member) { return member->hasPath(path); });
    return found == _members.end() ? -1 : static_cast<int>(found - _members.begin());
}

CmpiManagedInstance* CmpiManagedInstanceCollection::getManagedInstance(CmpiObjectPath const& path)
{
    return locked("getManagedInstance() exception", [&]() -> CmpiManagedInstance* {
        int const index = _findIndex(path);
        return index < 0 ? nullptr : _members[index].get();
    });
}

bool CmpiManagedInstanceCollection::deleteInstance(CmpiObjectPath const& path)
{
    std::lock_guard const lock(_mutex);
    int const index = _findIndex(path);
    if (index < 0)
        return false;
    _members.erase(_members.begin() + index);
    return true;
}

void CmpiManagedInstanceCollection::clear()
{
    std::lock_guard const lock(_mutex);
    _members.clear();
}

void CmpiManagedInstanceCollection::cleanup()
{
    std::lock_guard const lock(_mutex);
    std::erase_if(_members, [](auto const& member) { return !member->visible(); });
}

bool CmpiManagedInstanceCollection::getInstance(CmpiInstanceResult& result, CmpiContext const&,
                                                CmpiObjectPath const& path, char const** properties)
{
    _logger.info("getInstance() for path: %s", path.str().c_str());
    if (properties)
        _logger.warn("property filters not supported! No exception.");
    return locked("getInstance() exception:", [&] {
        auto const localPath = ZMVUtil::toLocalHost(path);
        for (auto const& member : _members) {
            if (!member->visible() || !member->hasPath(localPath))
                continue;
            _logger.info("deliver: %s", member->getPath().str().c_str());
            result.deliver(member->getInstance());
            return true;
        }
        _logger.warn("instance not found");
        return false;
    });
}

// Hands over each visible member of the path's class and namespace; the number of them.
template <class Deliver>
int CmpiManagedInstanceCollection::enumerate(CmpiObjectPath const& path, Deliver const& deliver)
{
    int count = 0;
    for (auto const& member : _members) {
        if (!member->visible() || !(member->getClassName() == path.getClassName()))
            continue;
        auto const memberPath = member->getPath();
        if (!(memberPath.getNameSpace() == path.getNameSpace()))
            continue;
        _logger.info("deliver: %s", memberPath.str().c_str());
        deliver(*member, memberPath);
        ++count;
    }
    return count;
}

int CmpiManagedInstanceCollection::enumInstances(CmpiInstanceResult& result, CmpiContext const&,
                                                 CmpiObjectPath const& path, char const** properties)
{
    _logger.info("enumInstances() for class:%s", path.getClassName().c_str());
    if (properties)
        _logger.warn("property filters not supported! No exception.");
    return answer("enumInstances", "enumInstances() exception:", [&] {
        return enumerate(path, [&](auto& member, auto&) { result.deliver(member.getInstance()); });
    });
}

int CmpiManagedInstanceCollection::enumInstanceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                     CmpiObjectPath const& path)
{
    _logger.info("enumInstanceNames() for class: %s", path.getClassName().c_str());
    return answer("enumInstanceNames", "enumInstanceNames() exception",
                  [&] { return enumerate(path, [&](auto&, auto& memberPath) { result.deliver(memberPath); }); });
}

void CmpiManagedInstanceCollection::refuse(CmpiName const& role, CmpiName const& resultRole,
                                           char const** properties) const
{
    auto const refuseIf = [this](bool given, char const* warning, char const* message) {
        if (!given)
            return;
        _logger.warn("%s", warning);
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, message);
    };
    refuseIf(!role.empty(), "role filter not supported", "role filters not supported");
    refuseIf(!resultRole.empty(), "resultRole filter not supported", "resultRole filters not supported");
    refuseIf(properties != nullptr, "property filters not supported!", "property filters not supported");
}

bool CmpiManagedInstanceCollection::isWanted(CmpiObjectPath const& path, CmpiName const& resultClass,
                                             char const* where) const
{
    bool const wanted = passes(path, resultClass);
    if (!wanted)
        _logger.info("%s result class filter failed%s", path.getClassName().c_str(), where);
    return wanted;
}

template <class Visit>
void CmpiManagedInstanceCollection::forEachLink(CmpiObjectPath const& path, Visit const& visit)
{
    auto const localPath = ZMVUtil::toLocalHost(path);
    for (auto const& member : _members) {
        if (!member->visible())
            continue;
        if (auto const link = linkFrom(localPath, *member))
            visit(*link);
    }
}

template <class Deliver>
int CmpiManagedInstanceCollection::deliverReferences(CmpiObjectPath const& path, CmpiName const& resultClass,
                                                     Deliver const& deliver)
{
    int count = 0;
    forEachLink(path, [&](Link const& link) {
        if (link.ends.front().empty() || !isWanted(link.path, resultClass))
            return;
        deliver(link);
        ++count;
    });
    return count;
}

int CmpiManagedInstanceCollection::referenceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                  CmpiObjectPath const& path, CmpiName const& resultClass,
                                                  CmpiName const& role)
{
    refuse(role, {}, nullptr);
    return answer("referenceNames", "referenceNames exception:", [&] {
        return deliverReferences(path, resultClass, [&](Link const& link) { result.deliver(link.path); });
    });
}

int CmpiManagedInstanceCollection::references(CmpiInstanceResult& result, CmpiContext const&,
                                              CmpiObjectPath const& path, CmpiName const& resultClass,
                                              CmpiName const& role, char const** properties)
{
    refuse(role, {}, properties);
    return answer("references", "references exception:", [&] {
        return deliverReferences(path, resultClass,
                                 [&](Link const& link) { result.deliver(link.association.getInstance()); });
    });
}

// Hands over the ends of the associations of the class; the number of those that were delivered.
template <class Deliver>
int CmpiManagedInstanceCollection::deliverEnds(CmpiObjectPath const& path, CmpiName const& assocClass,
                                               Deliver const& deliver)
{
    int count = 0;
    forEachLink(path, [&](Link const& link) {
        if (!passes(link.path, assocClass))
            return;
        for (auto const& end : link.ends)
            count += !end.empty() && deliver(link, end);
    });
    return count;
}

int CmpiManagedInstanceCollection::associatorNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                   CmpiObjectPath const& path, CmpiName const& assocClass,
                                                   CmpiName const& resultClass, CmpiName const& role,
                                                   CmpiName const& resultRole)
{
    refuse(role, resultRole, nullptr);
    return answer("associatorNames", "associatorNames() exception:", [&] {
        return deliverEnds(path, assocClass, [&](Link const&, CmpiObjectPath const& end) {
            if (!isWanted(end, resultClass))
                return false;
            _logger.info("deliver: %s", end.str().c_str());
            result.deliver(end);
            return true;
        });
    });
}

int CmpiManagedInstanceCollection::associators(CmpiInstanceResult& result, CmpiContext const& context,
                                               CmpiObjectPath const& path, CmpiName const& assocClass,
                                               CmpiName const& resultClass, CmpiName const& role,
                                               CmpiName const& resultRole, char const** properties)
{
    refuse(role, resultRole, properties);
    return answer("associators", "associators() exception:", [&] {
        OwnerIndex owners(_members);
        return deliverEnds(path, assocClass, [&](Link const& link, CmpiObjectPath const& end) {
            auto* const owner = owners.find(end);
            return owner ? deliverOwn(result, *owner, resultClass)
                         : deliverForeign(result, context, link, end, resultClass);
        });
    });
}

bool CmpiManagedInstanceCollection::deliverOwn(CmpiInstanceResult& result, CmpiManagedInstance& owner,
                                               CmpiName const& resultClass) const
{
    auto const path = owner.getPath();
    if (!isWanted(path, resultClass))
        return false;
    _logger.info("deliver: %s", path.str().c_str());
    result.deliver(owner.getInstance());
    return true;
}

// Fetches and delivers an end that another provider publishes. A failure costs only this end.
bool CmpiManagedInstanceCollection::deliverForeign(CmpiInstanceResult& result, CmpiContext const& context,
                                                   Link const& link, CmpiObjectPath const& end,
                                                   CmpiName const& resultClass)
{
    if (std::find(_classes.begin(), _classes.end(), end.getClassName()) != _classes.end()) {
        _logger.error("upcall failed!");
        return false;
    }
    _logger.info("%s references path %s, not owned by this provider. Performing Upcall",
                 link.path.getClassName().c_str(), end.str().c_str());
    CmpiMBService const service(ZMVUtil::getBroker(), _logger);
    try {
        auto const instance = service.getInstance(context, end, nullptr);
        _logger.info("got instance via upcall");
        auto const path = instance.getPath();
        if (!isWanted(path, resultClass, " on upcall instance"))
            return false;
        _logger.info("deliver upcall instance: %s", path.str().c_str());
        result.deliver(instance);
        return true;
    } catch (...) {
        _logger.error("upcall failed!");
        return false;
    }
}

} // namespace ZMV
