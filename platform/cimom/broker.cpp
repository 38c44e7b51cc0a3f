#include "broker.h"

#include "ObjectManager.h"

#include <Machine.h>

#include <chrono>

namespace cimom {

namespace {

constexpr CMPIVersion version = 200;
constexpr std::chrono::seconds maxWait(20); // how long a request waits for other requests of the same provider

// Processes a request that a provider sends to the object manager, by calling operation(objectManager, context, path).
// First waits until the object manager has processed all other requests of this provider. Returns the result of the
// operation, and sets `status` to success or to an error. If the section "failures" of the server's description lists
// the request, the request fails and the operation isn't called.
template <class Operation>
auto processRequest(char const* request, CMPIBroker const* cmpiBroker, CMPIContext const* context,
                    CMPIObjectPath const* path, CMPIStatus* status, Operation const& operation)
{
    return callAndSetStatus(status, [&] {
        auto const& broker = *static_cast<Broker const*>(cmpiBroker);
        // The thread sanitizer only supports waiting times that are measured with the system clock.
        std::unique_lock const lock(broker.requestMutex, std::chrono::system_clock::now() + maxWait);
        if (!lock)
            throw CimError(CMPI_RC_ERR_FAILED, std::string(request) + " fails because " + broker.provider +
                                                   " is still waiting for the response to another request");
        auto const& objectPath = ObjectPath::fromCMPI(path);
        if (auto const code = machine::Machine::current().getFailureCode(request, objectPath.className.text))
            throw CimError(static_cast<CMPIrc>(*code),
                           std::string(request) + " fails because it is listed in \"/failures\"");
        // The provider that receives the request doesn't get entries that the sender has added to its context.
        Context requestContext;
        if (auto const* const user = Context::fromCMPI(context).entries.find("CMPIPrincipal"))
            requestContext.entries.set("CMPIPrincipal", *user);
        return operation(broker.manager, requestContext, objectPath);
    });
}

// Processes a request whose only result is its status.
template <class Operation>
CMPIStatus processRequest(char const* request, CMPIBroker const* broker, CMPIContext const* context,
                          CMPIObjectPath const* path, Operation const& operation)
{
    CMPIStatus status = {};
    processRequest(request, broker, context, path, &status, [&](auto&... arguments) {
        operation(arguments...);
        return true;
    });
    return status;
}

// Returns the objects of a response. Like some real object managers, throws CimError if any of the called providers has
// failed, even if the response contains objects of other providers.
CMPIEnumeration* makeEnumeration(Response response)
{
    if (!response.failures.empty())
        throw CimError(response.failures.front());
    return new Enumeration(std::move(response.objects));
}

// Processes one of the four association requests. `function` is the corresponding member of CMPIAssociationMIFT, such
// as "associators". It is called for each provider that may know associated objects.
template <auto function, class... Arguments>
struct AssociationRequest {
    static CMPIEnumeration* process(CMPIBroker const* broker, CMPIContext const* context, CMPIObjectPath const* path,
                                    Arguments... arguments, CMPIStatus* status)
    {
        return processRequest(
            "associations", broker, context, path, status, [&](auto& manager, auto&... contextAndPath) {
                return makeEnumeration(manager.getAssociated(function, contextAndPath..., arguments...));
            });
    }
};

using Name = char const*;
using Names = char const**;

constexpr CMPIBrokerFT requestFunctions = {
    .brokerVersion = version,
    .brokerName = "cimom",
    .prepareAttachThread = [](auto*, auto* context) -> CMPIContext* { return new Context(Context::fromCMPI(context)); },
    .attachThread = [](auto*, auto*) { return CMPIStatus(); },
    .detachThread = [](auto*, auto* context) { return Context::release(const_cast<CMPIContext*>(context)); },
    .deliverIndication =
        [](auto* broker, auto* context, auto* nameSpace, auto* indication) {
            return processRequest("deliverIndication", broker, context, &Instance::fromCMPI(indication).path,
                                  [&](auto& manager, auto&, auto&) {
                                      manager.deliverIndication(static_cast<Broker const*>(broker)->provider, nameSpace,
                                                                Instance::fromCMPI(indication));
                                  });
        },
    .enumerateInstanceNames =
        [](auto* broker, auto* context, auto* path, auto* status) {
            return processRequest("enumerateInstanceNames", broker, context, path, status,
                                  [](auto& manager, auto&... contextAndPath) {
                                      return makeEnumeration(manager.enumerateInstanceNames(contextAndPath...));
                                  });
        },
    .getInstance = [](auto* broker, auto* context, auto* path, auto* properties, auto* status) -> CMPIInstance* {
        return processRequest("getInstance", broker, context, path, status,
                              [&](auto& manager, auto&... contextAndPath) {
                                  return new Instance(manager.getInstance(contextAndPath..., properties));
                              });
    },
    .createInstance = [](auto* broker, auto* context, auto* path, auto* instance, auto* status) -> CMPIObjectPath* {
        return processRequest(
            "createInstance", broker, context, path, status, [&](auto& manager, auto&... contextAndPath) {
                return new ObjectPath(manager.createInstance(contextAndPath..., Instance::fromCMPI(instance)));
            });
    },
    .modifyInstance =
        [](auto* broker, auto* context, auto* path, auto* instance, auto* properties) {
            return processRequest("modifyInstance", broker, context, path, [&](auto& manager, auto&... contextAndPath) {
                manager.modifyInstance(contextAndPath..., Instance::fromCMPI(instance), properties);
            });
        },
    .deleteInstance =
        [](auto* broker, auto* context, auto* path) {
            return processRequest("deleteInstance", broker, context, path, [](auto& manager, auto&... contextAndPath) {
                manager.deleteInstance(contextAndPath...);
            });
        },
    .enumerateInstances =
        [](auto* broker, auto* context, auto* path, auto* properties, auto* status) {
            return processRequest("enumerateInstances", broker, context, path, status,
                                  [&](auto& manager, auto&... contextAndPath) {
                                      return makeEnumeration(manager.enumerateInstances(contextAndPath..., properties));
                                  });
        },
    .associators = AssociationRequest<&CMPIAssociationMIFT::associators, Name, Name, Name, Name, Names>::process,
    .associatorNames = AssociationRequest<&CMPIAssociationMIFT::associatorNames, Name, Name, Name, Name>::process,
    .references = AssociationRequest<&CMPIAssociationMIFT::references, Name, Name, Names>::process,
    .referenceNames = AssociationRequest<&CMPIAssociationMIFT::referenceNames, Name, Name>::process,
    .invokeMethod =
        [](auto* broker, auto* context, auto* path, auto* method, auto* in, auto* out, auto* status) {
            return processRequest(
                "invokeMethod", broker, context, path, status, [&](auto& manager, auto&... contextAndPath) {
                    return manager.invokeMethod(contextAndPath..., method, Args::fromCMPI(in), Args::fromCMPI(out))
                        .cloneData();
                });
        },
};

constexpr CMPIBrokerEncFT objectFunctions = {
    .ftVersion = version,
    .newInstance = [](auto*, auto* path, auto* status) -> CMPIInstance* {
        setStatus(status);
        return new Instance(ObjectPath::fromCMPI(path));
    },
    .newObjectPath = [](auto*, auto* nameSpace, auto* className, auto* status) -> CMPIObjectPath* {
        setStatus(status);
        return new ObjectPath(nameSpace, className);
    },
    .newArgs = [](auto*, auto* status) -> CMPIArgs* {
        setStatus(status);
        return new Args;
    },
    .newString = [](auto*, auto* text, auto* status) -> CMPIString* {
        setStatus(status);
        return new String(text);
    },
    .newArray = [](auto*, auto size, auto elementType, auto* status) -> CMPIArray* {
        return callAndSetStatus(status, [&] { return new Array(elementType, size); });
    },
    .newDateTime = [](auto*, auto* status) -> CMPIDateTime* {
        using namespace std::chrono;
        setStatus(status);
        return new DateTime(duration_cast<microseconds>(system_clock::now().time_since_epoch()).count(), false);
    },
    .newDateTimeFromBinary = [](auto*, auto microseconds, auto interval, auto* status) -> CMPIDateTime* {
        return callAndSetStatus(status, [&] { return new DateTime(microseconds, interval); });
    },
    .newDateTimeFromChars = [](auto*, auto* text, auto* status) -> CMPIDateTime* {
        return callAndSetStatus(status, [&] { return new DateTime(std::string(text)); });
    },
    .classPathIsA =
        [](auto* broker, auto* path, auto* className, auto* status) {
            setStatus(status);
            auto const& registry = static_cast<Broker const*>(broker)->manager.registry();
            return CMPIBoolean(registry.isA(ObjectPath::fromCMPI(path).className.text, className));
        },
};

} // namespace

Broker::Broker(ObjectManager& itsManager, std::string itsProvider)
    : CMPIBroker{nullptr, &requestFunctions, &objectFunctions, nullptr},
      manager(itsManager),
      provider(std::move(itsProvider))
{
}

} // namespace cimom
