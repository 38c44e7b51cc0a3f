// A provider of a plug-in library.
#pragma once

#include "objects.h"

#include <filesystem>
#include <functional>
#include <mutex>
#include <string>
#include <tuple>

namespace cimom {

// Loaded at the first request, unloaded with the object. Requests may come from several threads.
class LoadedProvider {
public:
    LoadedProvider(CMPIBroker const& broker, std::string name, std::filesystem::path library);
    ~LoadedProvider();
    LoadedProvider(LoadedProvider const&) = delete;
    LoadedProvider& operator=(LoadedProvider const&) = delete;

    std::string const& name() const { return _name; }

    // Runs an operation of one of the four interfaces. What it fails with is thrown as CimError, whatever it was.
    template <class Functions, class Interface, class... Parameters>
    void call(CMPIStatus (*Functions::*operation)(Interface*, CMPIContext const*, Parameters...),
              Context const& context, std::type_identity_t<Parameters>... arguments)
    {
        load(context);
        auto* const table = std::get<Interface*>(_tables);
        if (!table || !(table->ft->*operation))
            throw CimError(CMPI_RC_ERR_NOT_SUPPORTED, _name + " does not offer that");
        run([&] { return (table->ft->*operation)(table, &context, arguments...); });
    }

    // Tells each interface that the process ends. No request may run, and none may follow.
    void cleanup(Context const& context);

private:
    void load(Context const& context);
    void run(std::function<CMPIStatus()> const& operation) const;

    CMPIBroker const& _broker;
    std::string _name;
    std::filesystem::path _file;

    std::once_flag _loaded;
    void* _library = nullptr;
    std::tuple<CMPIInstanceMI*, CMPIAssociationMI*, CMPIMethodMI*, CMPIIndicationMI*> _tables;
    std::string _fault; // why it can't be used
};

} // namespace cimom
