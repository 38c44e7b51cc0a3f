/*
 * Loads a provider's plug-in library on the first request and turns errors and exceptions from it
 * into CimError. Each request passes through loadOnce(), which fills the four interface pointers,
 * and then through callOrThrow(), which runs the provider's function. At the end, cleanup() has to
 * come before the destructor, because it calls functions in the library that the destructor
 * unloads.
 */
#include "LoadedProvider.h"

#include <Logger.h>

#include <dlfcn.h>

namespace cimom {

namespace {

// Loads a provider's library. The lock only prevents false alarms of the thread sanitizer. Some libraries are shared by
// several providers. Without the lock, the sanitizer doesn't notice that dlopen() has initialised such a library before
// another thread uses it.
void* openLibrary(std::filesystem::path const& library)
{
    static std::mutex mutex;
    std::lock_guard const lock(mutex);
    return dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
}

} // namespace

LoadedProvider::LoadedProvider(ObjectManager& manager, std::string const& name, std::filesystem::path library)
    : _broker(manager, name), _libraryPath(std::move(library))
{
}

LoadedProvider::~LoadedProvider()
{
    if (_library)
        dlclose(_library);
}

void LoadedProvider::loadOnce(Context const& context)
{
    auto const createInterface = [&]<class Interface>(Interface*& interface, char const* entryPoint) {
        using Create = Interface* (*)(CMPIBroker const*, CMPIContext const*, char const*);
        auto const function = reinterpret_cast<Create>(dlsym(_library, entryPoint));
        if (!function)
            throw CimError(CMPI_RC_ERR_FAILED, dlerror());
        // The result may be null for a kind of interface that the provider doesn't have. call()
        // then throws CMPI_RC_ERR_NOT_SUPPORTED for it, while four null pointers together count as
        // a load error.
        interface = function(&_broker, &context, name().c_str());
    };
    auto const load = [&] {
        _library = openLibrary(_libraryPath);
        if (!_library)
            throw CimError(CMPI_RC_ERR_FAILED, dlerror());
        createInterface(std::get<CMPIInstanceMI*>(_interfaces), "_Generic_Create_InstanceMI");
        createInterface(std::get<CMPIAssociationMI*>(_interfaces), "_Generic_Create_AssociationMI");
        createInterface(std::get<CMPIMethodMI*>(_interfaces), "_Generic_Create_MethodMI");
        createInterface(std::get<CMPIIndicationMI*>(_interfaces), "_Generic_Create_IndicationMI");
        if (_interfaces == decltype(_interfaces)())
            throw CimError(CMPI_RC_ERR_FAILED, "its library contains no provider with this name");
        return CMPIStatus();
    };
    // A load error is stored instead of leaving call_once() as an exception. An exception would
    // leave the flag unset, and the next request would load the library again. This way the error
    // is logged once and thrown for each later request.
    std::call_once(_isLoaded, [&] {
        try {
            callOrThrow(load);
        } catch (CimError const& error) {
            _loadError = "provider " + name() + " can't be used: " + error.what();
            Logger("cimom").error("%s", _loadError.c_str());
        }
    });
    if (!_loadError.empty())
        throw CimError(CMPI_RC_ERR_FAILED, _loadError);
}

void LoadedProvider::callOrThrow(std::function<CMPIStatus()> const& function) const
{
    CMPIStatus status = {};
    try {
        status = function();
    } catch (CimError const&) {
        throw;
    } catch (std::exception const& exception) {
        throw CimError(CMPI_RC_ERROR_SYSTEM, name() + " threw an exception: " + exception.what());
    } catch (...) {
        throw CimError(CMPI_RC_ERROR_SYSTEM, name() + " threw an exception");
    }
    std::string message;
    // The message is copied and released before the code is checked, since a successful status may
    // carry one too.
    if (status.msg) {
        message = String::fromCMPI(status.msg).text;
        String::release(status.msg);
    }
    if (status.rc != CMPI_RC_OK)
        throw CimError(status.rc, message);
}

void LoadedProvider::cleanup(Context const& context)
{
    // Each interface has its own error handling, so a failure doesn't keep the others from their
    // cleanup. If the provider was never called, all pointers are null and nothing happens.
    auto const cleanupInterface = [&](auto* interface) {
        try {
            if (interface)
                callOrThrow([&] { return interface->ft->cleanup(interface, &context, true); });
        } catch (CimError const& error) {
            Logger("cimom").error("cleanup of %s failed: %s", name().c_str(), error.what());
        }
    };
    std::apply([&](auto*... interfaces) { (cleanupInterface(interfaces), ...); }, _interfaces);
}

} // namespace cimom
