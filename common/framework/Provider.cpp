#include "Provider.h"

#include "ZMVUtil.h"

#include <utility>
#include <vector>

using namespace CmpiCpp;

namespace ZMV {

Provider::Provider(CmpiBroker const& broker, Logger const& logger, Work work)
    : _logger(logger), _instances(logger), _heartbeatEnabled(ZMVUtil::HeartBeatIndicationsEnabled()), _work(work)
{
    ZMVUtil::setBroker(broker);
    _logger.info("cxtor()");
}

std::unique_lock<std::mutex> Provider::beginRequest(CmpiContext const& context)
{
    _ensureInstances(context);
    return std::unique_lock(_mutex);
}

void Provider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiObjectPathResult& result)
{
    auto const lock = beginRequest(context);
    _instances.enumInstanceNames(result, context, path);
}

void Provider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                             CmpiInstanceResult& result)
{
    auto const lock = beginRequest(context);
    _instances.enumInstances(result, context, path, properties);
}

void Provider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                           CmpiInstanceResult& result)
{
    auto const lock = beginRequest(context);
    if (!_instances.getInstance(result, context, path, properties))
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
}

void Provider::associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                           CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                           char const** properties, CmpiInstanceResult& result)
{
    auto const lock = beginRequest(context);
    _instances.associators(result, context, path, assocClass, resultClass, role, resultRole, properties);
}

void Provider::associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                               CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                               CmpiObjectPathResult& result)
{
    auto const lock = beginRequest(context);
    _instances.associatorNames(result, context, path, assocClass, resultClass, role, resultRole);
}

void Provider::references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                          CmpiName const& role, char const** properties, CmpiInstanceResult& result)
{
    auto const lock = beginRequest(context);
    _instances.references(result, context, path, resultClass, role, properties);
}

void Provider::referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                              CmpiName const& role, CmpiObjectPathResult& result)
{
    auto const lock = beginRequest(context);
    _instances.referenceNames(result, context, path, resultClass, role);
}

void Provider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                            CmpiArgs const& in, CmpiMethodResult& result)
{
    if (!(method == performWork)) {
        invokeOther(context, path, method, in, result);
        return;
    }
    std::lock_guard const pass(_passMutex);
    auto requests = beginRequest(context);
    if (_work == Work::besideRequests)
        requests.unlock();
    result.deliver(_backgroundWorker(context));
}

// Callers take any number for the end of the call.
void Provider::invokeOther(CmpiContext const&, CmpiObjectPath const&, CmpiName const&, CmpiArgs const&,
                           CmpiMethodResult& result)
{
    result.deliver(uint32_t{1});
}

CMPIBroker const* Provider::getBroker()
{
    return ZMVUtil::getBroker();
}

void Provider::followHardware(CmpiContext const& context)
{
    std::vector<std::pair<CmpiObjectPath, bool>> changed; // the element and its visibility now
    for (unsigned int i = 0; i < _instances.size(); ++i) {
        auto* const element = dynamic_cast<Element*>(_instances.getManagedInstance(i));
        if (!element)
            continue;
        bool const visible = element->manageDynamic({context, _indicationsEnabled});
        if (visible == element->visible())
            continue;
        element->setVisible(visible);
        changed.emplace_back(element->getPath(), visible);
    }
    for (unsigned int i = 0; i < _instances.size(); ++i) {
        auto* const association = dynamic_cast<CmpiManagedInstanceAssociation*>(_instances.getManagedInstance(i));
        if (!association)
            continue;
        for (auto const& [path, visible] : changed) {
            if (!association->getAssociatedPath(path).empty())
                association->setVisible(visible);
        }
    }
}

} // namespace ZMV
