#include "LoadedProvider.h"

#include <Logger.h>

#include <dlfcn.h>

namespace cimom {

namespace {

// One after the other: what plug-ins share is then ready for each of them, which the thread sanitizer sees, too.
void* open(std::filesystem::path const& library)
{
    static std::mutex opening;
    std::lock_guard const lock(opening);
    return dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
}

} // namespace

LoadedProvider::LoadedProvider(CMPIBroker const& broker, std::string name, std::filesystem::path library)
    : _broker(broker), _name(std::move(name)), _file(std::move(library))
{
}

LoadedProvider::~LoadedProvider()
{
    if (_library)
        dlclose(_library);
}

void LoadedProvider::load(Context const& context)
{
    auto const create = [&]<class Interface>(Interface*& table, char const* entryPoint) {
        using Create = Interface* (*)(CMPIBroker const*, CMPIContext const*, char const*);
        auto const function = reinterpret_cast<Create>(dlsym(_library, entryPoint));
        if (!function)
            throw CimError(CMPI_RC_ERR_FAILED, dlerror());
        table = function(&_broker, &context, _name.c_str());
    };
    auto const createAll = [&] {
        _library = open(_file);
        if (!_library)
            throw CimError(CMPI_RC_ERR_FAILED, dlerror());
        create(std::get<CMPIInstanceMI*>(_tables), "_Generic_Create_InstanceMI");
        create(std::get<CMPIAssociationMI*>(_tables), "_Generic_Create_AssociationMI");
        create(std::get<CMPIMethodMI*>(_tables), "_Generic_Create_MethodMI");
        create(std::get<CMPIIndicationMI*>(_tables), "_Generic_Create_IndicationMI");
        if (_tables == decltype(_tables)())
            throw CimError(CMPI_RC_ERR_FAILED, "its library has no provider of that name");
        return CMPIStatus();
    };
    std::call_once(_loaded, [&] {
        try {
            run(createAll);
        } catch (CimError const& error) {
            _fault = "provider " + _name + " can't be used: " + error.what();
            Logger("cimom").error("%s", _fault.c_str());
        }
    });
    if (!_fault.empty())
        throw CimError(CMPI_RC_ERR_FAILED, _fault);
}

void LoadedProvider::run(std::function<CMPIStatus()> const& operation) const
{
    CMPIStatus status = {};
    try {
        status = operation();
    } catch (CimError const&) {
        throw;
    } catch (std::exception const& exception) {
        throw CimError(CMPI_RC_ERROR_SYSTEM, _name + " threw an exception: " + exception.what());
    } catch (...) {
        throw CimError(CMPI_RC_ERROR_SYSTEM, _name + " threw an exception");
    }
    std::string message;
    if (status.msg) {
        message = String::of(status.msg).text;
        String::release(status.msg);
    }
    if (status.rc != CMPI_RC_OK)
        throw CimError(status.rc, message);
}

void LoadedProvider::cleanup(Context const& context)
{
    auto const cleanupOf = [&](auto* table) {
        try {
            if (table)
                run([&] { return table->ft->cleanup(table, &context, true); });
        } catch (CimError const& error) {
            Logger("cimom").error("cleanup of %s: %s", _name.c_str(), error.what());
        }
    };
    std::apply([&](auto*... tables) { (cleanupOf(tables), ...); }, _tables);
}

} // namespace cimom
