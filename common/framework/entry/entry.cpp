// The entry points of a plug-in, compiled into each of them unchanged.
#include "CmpiCpp.h"
#include "Logger.h"
#include "Plugin.h"

#include <exception>
#include <map>
#include <mutex>
#include <string>

using namespace CmpiCpp;

namespace {

// One provider for each name, however many interfaces the object manager asks for; a new one when the last was
// unloaded. The caller gets a reference of its own.
CmpiProvider* providerRegistry(CMPIBroker const* broker, char const* name)
{
    static std::mutex mutex;
    static std::map<std::string, ZMV::LoggedProvider*> providers;

    std::lock_guard const lock(mutex);
    auto& provider = providers[name];
    if (!provider) {
        provider = createProvider(broker, name);
        if (!provider)
            return nullptr;
        provider->atEnd([key = std::string(name)] {
            std::lock_guard const atEnd(mutex);
            providers.erase(key);
        });
    }
    provider->incRefcount();
    return provider;
}

// The function table of one interface, or null. Nothing thrown leaves a plug-in.
template <class Interface, class Table>
Table* tableOf(Table* (Interface::*getTable)(), char const* entryPoint, CMPIBroker const* broker, char const* name)
{
    Logger const logger(name);
    try {
        auto* const interface = dynamic_cast<Interface*>(providerRegistry(broker, name));
        return interface ? (interface->*getTable)() : nullptr;
    } catch (CmpiStatus const& status) {
        logger.error("%s: %s constructor threw CmpiStatus exception: %s", entryPoint, name, status.str().c_str());
    } catch (std::exception const& exception) {
        logger.error("%s: %s constructor threw std::exception: %s", entryPoint, name, exception.what());
    } catch (...) {
        logger.error("%s: %s constructor threw unknown exception", entryPoint, name);
    }
    return nullptr;
}

} // namespace

extern "C" {

CMPIInstanceMI* _Generic_Create_InstanceMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return tableOf(&CmpiInstanceProvider::getInstanceMI, __func__, broker, name);
}

CMPIAssociationMI* _Generic_Create_AssociationMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return tableOf(&CmpiAssociationProvider::getAssociationMI, __func__, broker, name);
}

CMPIMethodMI* _Generic_Create_MethodMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return tableOf(&CmpiMethodProvider::getMethodMI, __func__, broker, name);
}

CMPIIndicationMI* _Generic_Create_IndicationMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return tableOf(&CmpiIndicationProvider::getIndicationMI, __func__, broker, name);
}

} // extern "C"
