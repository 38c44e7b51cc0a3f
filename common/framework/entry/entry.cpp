// The functions that the object manager calls to get the interfaces of a provider. This file is compiled into each
// plug-in.
#include "CmpiCpp.h"
#include "Logger.h"
#include "Plugin.h"

#include <exception>
#include <map>
#include <mutex>
#include <string>

using namespace CmpiCpp;

namespace {

// Returns the provider with this name, or null if the plug-in has no such provider. Adds a reference to the provider
// for the caller. All interfaces of a provider belong to the same object, so this function only creates a provider if
// it doesn't exist yet or has been unloaded.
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
        provider->setEndCallback([key = std::string(name)] {
            std::lock_guard const callbackLock(mutex);
            providers.erase(key);
        });
    }
    provider->incRefcount();
    return provider;
}

// Returns the function table of an interface. Returns null if the provider doesn't have the interface or can't be
// created. Logs all exceptions, because the object manager can't handle them.
template <class Interface, class Table>
Table* getInterfaceTable(Table* (Interface::*getTable)(), char const* entryPoint, CMPIBroker const* broker,
                         char const* name)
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
    return getInterfaceTable(&CmpiInstanceProvider::getInstanceMI, __func__, broker, name);
}

CMPIAssociationMI* _Generic_Create_AssociationMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return getInterfaceTable(&CmpiAssociationProvider::getAssociationMI, __func__, broker, name);
}

CMPIMethodMI* _Generic_Create_MethodMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return getInterfaceTable(&CmpiMethodProvider::getMethodMI, __func__, broker, name);
}

CMPIIndicationMI* _Generic_Create_IndicationMI(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return getInterfaceTable(&CmpiIndicationProvider::getIndicationMI, __func__, broker, name);
}

} // extern "C"
