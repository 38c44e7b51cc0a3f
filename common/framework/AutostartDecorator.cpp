/*
 * Answers requests for the autostart instance directly and passes everything else to a provider
 * that is built on first use. Enumerations are told apart by class name, requests for a single
 * instance by the whole path. Unloading and cleanup read only the atomic pointer, so they neither
 * create a provider nor wait for one that is being created.
 */
#include "AutostartDecorator.h"

#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

AutostartDecorator::AutostartDecorator(Logger const& logger, Worker const& worker, ProviderFactory factory)
    : _logger(logger), _autostartInstance({logger, rootNameSpace}, worker), _factory(std::move(factory))
{
}

CmpiProvider* AutostartDecorator::getInnerProvider()
{
    // Held during the factory call, so that two simultaneous first requests share one provider. If
    // the factory throws, both pointers stay null and the next call tries again.
    std::lock_guard const lock(_providerMutex);
    if (!_provider) {
        _provider = _factory(_logger);
        _createdProvider = _provider.get();
    }
    return _provider.get();
}

void AutostartDecorator::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                           CmpiObjectPathResult& result)
{
    if (_autostartInstance.getClassName() == path.getClassName())
        result.deliver(_autostartInstance.getPath());
    else
        ProviderLayer::enumInstanceNames(context, path, result);
}

void AutostartDecorator::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                       CmpiInstanceResult& result)
{
    if (_autostartInstance.getClassName() == path.getClassName())
        result.deliver(_autostartInstance.getInstance());
    else
        ProviderLayer::enumInstances(context, path, properties, result);
}

void AutostartDecorator::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                     CmpiInstanceResult& result)
{
    if (ZMVUtil::replaceHostName(path) == _autostartInstance.getPath())
        result.deliver(_autostartInstance.getInstance());
    else
        ProviderLayer::getInstance(context, path, properties, result);
}

int AutostartDecorator::unloadOK(CmpiContext const& context)
{
    auto* const provider = _createdProvider.load();
    // The pointer is null until a provider has been created completely; the answer is then 1
    // without asking anyone.
    return provider ? provider->unloadOK(context) : 1;
}

void AutostartDecorator::cleanup(CmpiContext const& context, bool terminating)
{
    if (auto* const provider = _createdProvider.load())
        provider->cleanup(context, terminating);
}

} // namespace ZMV
