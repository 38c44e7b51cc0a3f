#include "broker.h"

#include "ObjectManager.h"

#include <Machine.h>

#include <chrono>

namespace cimom {

namespace {

constexpr CMPIVersion version = 200;

// Runs an upcall with the manager, the context and the path, unless the machine description makes it fail.
template <class Operation>
auto serve(char const* upcall, CMPIBroker const* broker, CMPIContext const* context, CMPIObjectPath const* path,
           CMPIStatus* status, Operation const& operation)
{
    return resultOf(status, [&] {
        auto const& asked = ObjectPath::of(path);
        if (auto const code = machine::Machine::current().getFailureCode(upcall, asked.className.text))
            throw CimError(static_cast<CMPIrc>(*code), std::string(upcall) + " fails as described");
        return operation(*static_cast<ObjectManager*>(broker->hdl), Context::of(context), asked);
    });
}

// The same for an upcall whose only result is its outcome.
template <class Operation>
CMPIStatus serve(char const* upcall, CMPIBroker const* broker, CMPIContext const* context, CMPIObjectPath const* path,
                 Operation const& operation)
{
    CMPIStatus outcome = {};
    serve(upcall, broker, context, path, &outcome, [&](auto&... request) {
        operation(request...);
        return true;
    });
    return outcome;
}

// Of several providers, one that fails costs its own answers only.
CMPIEnumeration* enumerationOf(Answers answers)
{
    if (answers.objects.empty() && !answers.failures.empty())
        throw CimError(answers.failures.front());
    return new Enumeration(std::move(answers.objects));
}

template <auto request, class... Arguments>
struct Association {
    static CMPIEnumeration* upcall(CMPIBroker const* broker, CMPIContext const* context, CMPIObjectPath const* path,
                                   Arguments... arguments, CMPIStatus* status)
    {
        return serve("associations", broker, context, path, status, [&](auto& manager, auto& by, auto& asked) {
            return enumerationOf(manager.associated(request, by, asked, arguments...));
        });
    }
};

using Name = char const*;
using Names = char const**;

constexpr CMPIBrokerFT requests = {
    .brokerVersion = version,
    .brokerName = "cimom",
    .prepareAttachThread = [](auto*, auto* context) { return Context::clone(context, nullptr); },
    .attachThread = [](auto*, auto*) { return CMPIStatus(); },
    .detachThread = [](auto*, auto*) { return CMPIStatus(); },
    .deliverIndication =
        [](auto* broker, auto* context, auto* nameSpace, auto* indication) {
            return serve(
                "deliverIndication", broker, context, &Instance::of(indication).path,
                [&](auto& manager, auto&, auto&) { manager.deliverIndication(nameSpace, Instance::of(indication)); });
        },
    .enumerateInstanceNames =
        [](auto* broker, auto* context, auto* path, auto* status) {
            return serve("enumerateInstanceNames", broker, context, path, status, [](auto& manager, auto&... request) {
                return enumerationOf(manager.enumerateInstanceNames(request...));
            });
        },
    .getInstance = [](auto* broker, auto* context, auto* path, auto* properties, auto* status) -> CMPIInstance* {
        return serve("getInstance", broker, context, path, status, [&](auto& manager, auto&... request) {
            return new Instance(manager.getInstance(request..., properties));
        });
    },
    .createInstance = [](auto* broker, auto* context, auto* path, auto* instance, auto* status) -> CMPIObjectPath* {
        return serve("createInstance", broker, context, path, status, [&](auto& manager, auto&... request) {
            return new ObjectPath(manager.createInstance(request..., Instance::of(instance)));
        });
    },
    .modifyInstance =
        [](auto* broker, auto* context, auto* path, auto* instance, auto* properties) {
            return serve("modifyInstance", broker, context, path, [&](auto& manager, auto&... request) {
                manager.modifyInstance(request..., Instance::of(instance), properties);
            });
        },
    .deleteInstance =
        [](auto* broker, auto* context, auto* path) {
            return serve("deleteInstance", broker, context, path,
                         [](auto& manager, auto&... request) { manager.deleteInstance(request...); });
        },
    .enumerateInstances =
        [](auto* broker, auto* context, auto* path, auto* properties, auto* status) {
            return serve("enumerateInstances", broker, context, path, status, [&](auto& manager, auto&... request) {
                return enumerationOf(manager.enumerateInstances(request..., properties));
            });
        },
    .associators = Association<&CMPIAssociationMIFT::associators, Name, Name, Name, Name, Names>::upcall,
    .associatorNames = Association<&CMPIAssociationMIFT::associatorNames, Name, Name, Name, Name>::upcall,
    .references = Association<&CMPIAssociationMIFT::references, Name, Name, Names>::upcall,
    .referenceNames = Association<&CMPIAssociationMIFT::referenceNames, Name, Name>::upcall,
    .invokeMethod =
        [](auto* broker, auto* context, auto* path, auto* method, auto* in, auto* out, auto* status) {
            return serve("invokeMethod", broker, context, path, status, [&](auto& manager, auto&... request) {
                return manager.invokeMethod(request..., method, Args::of(in), Args::of(out)).handOver();
            });
        },
};

constexpr CMPIBrokerEncFT objects = {
    .ftVersion = version,
    .newInstance = [](auto*, auto* path, auto* status) -> CMPIInstance* {
        report(status);
        return new Instance(ObjectPath::of(path));
    },
    .newObjectPath = [](auto*, auto* nameSpace, auto* className, auto* status) -> CMPIObjectPath* {
        report(status);
        return new ObjectPath(nameSpace, className);
    },
    .newArgs = [](auto*, auto* status) -> CMPIArgs* {
        report(status);
        return new Args;
    },
    .newString = [](auto*, auto* text, auto* status) -> CMPIString* {
        report(status);
        return new String(text);
    },
    .newArray = [](auto*, auto size, auto elementType, auto* status) -> CMPIArray* {
        return resultOf(status, [&] { return new Array(elementType, size); });
    },
    .newDateTime = [](auto*, auto* status) -> CMPIDateTime* {
        using namespace std::chrono;
        report(status);
        return new DateTime(duration_cast<microseconds>(system_clock::now().time_since_epoch()).count(), false);
    },
    .newDateTimeFromBinary = [](auto*, auto microseconds, auto interval, auto* status) -> CMPIDateTime* {
        return resultOf(status, [&] { return new DateTime(microseconds, interval); });
    },
    .newDateTimeFromChars = [](auto*, auto* text, auto* status) -> CMPIDateTime* {
        return resultOf(status, [&] { return new DateTime(std::string(text)); });
    },
    .classPathIsA =
        [](auto* broker, auto* path, auto* className, auto* status) {
            report(status);
            auto const& registry = static_cast<ObjectManager*>(broker->hdl)->registry();
            return CMPIBoolean(registry.isA(ObjectPath::of(path).className.text, className));
        },
};

} // namespace

CMPIBroker brokerOf(ObjectManager& manager)
{
    return {&manager, &requests, &objects, nullptr};
}

} // namespace cimom
