#pragma once

#include "broker.h"
#include "objects.h"

#include <filesystem>
#include <functional>
#include <mutex>
#include <string>
#include <tuple>

namespace cimom {

// A provider and its plug-in library. The library is loaded when the provider is called for the first time, and
// unloaded when this object is destroyed. The provider can be called from several threads.
class LoadedProvider {
public:
    LoadedProvider(ObjectManager& manager, std::string const& name, std::filesystem::path library);
    ~LoadedProvider();
    LoadedProvider(LoadedProvider const&) = delete;
    LoadedProvider& operator=(LoadedProvider const&) = delete;

    std::string const& name() const { return _broker.provider; }

    // Calls a function of one of the provider's four interfaces. Throws CimError if the provider can't be loaded,
    // returns an error, or throws an exception.
    template <class Functions, class Interface, class... Parameters>
    void call(CMPIStatus (*Functions::*function)(Interface*, CMPIContext const*, Parameters...), Context const& context,
              std::type_identity_t<Parameters>... arguments)
    {
        loadOnce(context);
        auto* const interface = std::get<Interface*>(_interfaces);
        if (!interface || !(interface->ft->*function))
            throw CimError(CMPI_RC_ERR_NOT_SUPPORTED, name() + " doesn't support this request");
        callOrThrow([&] { return (interface->ft->*function)(interface, &context, arguments...); });
    }

    // Waits until the object manager has processed the request that the provider has sent, if there is one.
    void waitForCurrentRequest() const { std::lock_guard const lock(_broker.requestMutex); }

    // Ends the provider by calling the "cleanup" function of each of its interfaces. Don't call any other function of
    // this object during or after this call.
    void cleanup(Context const& context);

private:
    void loadOnce(Context const& context);
    void callOrThrow(std::function<CMPIStatus()> const& function) const;

    Broker const _broker;
    std::filesystem::path _libraryPath;

    std::once_flag _isLoaded;
    void* _library = nullptr;
    std::tuple<CMPIInstanceMI*, CMPIAssociationMI*, CMPIMethodMI*, CMPIIndicationMI*> _interfaces;
    std::string _loadError; // the reason why the provider can't be used; empty if there is no error
};

} // namespace cimom
