#include "JQAlertIndication.h"

#include "BackgroundTask.h"
#include "BladeMRA.h"
#include "CmpiMBService.h"
#include "ComputerSystemMRA.h"
#include "Properties.h"
#include "ZMVUtil.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <sstream>

using namespace CmpiCpp;

namespace ZMV {

struct AlertingServer {
    std::optional<ComputerSystemMRADataObject> system; // std::nullopt if the data can't be read
    std::optional<BladeMRADataObject> blade;           // std::nullopt if the server isn't a blade or can't be read
};

namespace {

std::string formatNumber(float number)
{
    std::ostringstream text;
    text << number;
    return text.str();
}

void addSystemProperties(CmpiInstance& instance, ComputerSystemMRADataObject const& system)
{
    using Getter = int (ComputerSystemMRADataObject::*)(std::string&) const;
    enum class Form { text, array, arrayUnlessEmpty, textUnlessEmpty };
    static constexpr struct {
        char const* property;
        Getter getter;
        Form form;
    } texts[] = {
        {"OSVersion", &ComputerSystemMRADataObject::getHostOSVersion, Form::text},
        {"SystemFirmwareVersion", &ComputerSystemMRADataObject::getBiosReleaseDate, Form::array},
        {"SystemSerialNumber", &ComputerSystemMRADataObject::getSystemSerialNumber, Form::text},
        {"SystemVirtualSerialNumber", &ComputerSystemMRADataObject::getSystemVirtualSerialNumber,
         Form::arrayUnlessEmpty},
        {"SystemProductID", &ComputerSystemMRADataObject::getSystemProductID, Form::text},
        {"SystemModel", &ComputerSystemMRADataObject::getSystemProductName, Form::text},
        {"SystemGUID", &ComputerSystemMRADataObject::getSystemUUID, Form::text},
        {"SystemVirtualUUID", &ComputerSystemMRADataObject::getSystemVirtualUUID, Form::arrayUnlessEmpty},
        {"SolutionProductModel", &ComputerSystemMRADataObject::getSolutionName, Form::textUnlessEmpty},
    };

    instance.addProperty("OSType", getCimOSType(system));
    for (auto const& [property, getter, form] : texts) {
        std::string text;
        if ((system.*getter)(text) != 0)
            continue;
        if (text.empty() && (form == Form::arrayUnlessEmpty || form == Form::textUnlessEmpty))
            continue;
        if (form == Form::array || form == Form::arrayUnlessEmpty)
            instance.addProperty(property, makeStringArray({text}));
        else
            instance.addProperty(property, text);
    }
}

void addBladeProperties(CmpiInstance& instance, BladeMRADataObject const& blade)
{
    static constexpr std::pair<char const*, int (BladeMRADataObject::*)(std::string&) const> texts[] = {
        {"EnclosureName", &BladeMRADataObject::getEnclosureName}, {"RackName", &BladeMRADataObject::getRackName},
        {"RackUUID", &BladeMRADataObject::getRackUUID},           {"BladeName", &BladeMRADataObject::getBladeName},
        {"BladeBay", &BladeMRADataObject::getBladeBay},
    };
    for (auto const& [property, getter] : texts) {
        if (std::string text; (blade.*getter)(text) == 0)
            instance.addProperty(property, text);
    }
}

std::shared_ptr<AlertingServer const> readServerData(Logger logger)
{
    auto const server = std::make_shared<AlertingServer>();
    std::unique_ptr<ComputerSystemMRA> const systemAdapter(computerSystemMRAFactory(logger));
    if (!systemAdapter)
        logger.error("failed to _computerSystemMRA::getFirstData()");
    else if (systemAdapter->getFirstData(false, server->system.emplace(logger)) != 0)
        server->system.reset();
    std::unique_ptr<BladeMRA> const bladeAdapter(BladeMRAFactory(logger));
    if (!bladeAdapter)
        logger.error("failed to _BladeMRA::getFirstData()");
    else if (bladeAdapter->getFirstData(&server->blade.emplace(logger)) != 0 || !server->blade->isBlade())
        server->blade.reset();
    return server;
}

} // namespace

std::optional<std::vector<std::string>> queryNetworkAddresses(CmpiContext const& context, Logger const& logger)
{
    constexpr uint16_t ipv4 = 4096, ipv6 = 4097;
    try {
        auto const endpoints = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "JQ_IPProtocolEndpoint");
        std::vector<std::string> addresses;
        auto found = CmpiMBService(ZMVUtil::broker(), logger).enumInstances(context, endpoints, nullptr);
        while (found.hasNext()) {
            auto const endpoint = found.getNext().as<CmpiInstance>();
            auto const type = endpoint.getProperty("ProtocolIFType").as<uint16_t>();
            if (type == ipv4)
                addresses.push_back(endpoint.getProperty("IPv4Address").as<std::string>());
            else if (type == ipv6)
                addresses.push_back(endpoint.getProperty("IPv6Address").as<std::string>());
        }
        // Clients use the first address to find the server. So put addresses that they can't reach at the end: Linux
        // adds link-local addresses to all ports, for example to a port that only virtual machines use.
        std::ranges::stable_partition(addresses, [](auto const& address) {
            return !address.starts_with("fe80:") && !address.starts_with("169.254.");
        });
        return addresses;
    } catch (CmpiStatus const& status) {
        logger.error("%s: caught CmpiStatus exception: %s", "setNetworkIPAddress", status.str().c_str());
    } catch (...) {
        logger.error("%s: caught unknown exception", "setNetworkIPAddress");
    }
    return std::nullopt;
}

std::shared_ptr<AlertingServer const> readAlertingServer(Logger const& logger)
{
    static std::mutex mutex; // protects lastData
    static auto lastData = std::make_shared<AlertingServer const>();
    // Create the task after lastData. The process then stops the task before it destroys lastData.
    static auto& reader = makeStaticTask<bool>();
    // If the BMC doesn't respond, readServerData() waits for about one second. The timeout is longer, so that the data
    // that doesn't come from the BMC can still be read. If the data arrives after the timeout, later alerts can use it.
    reader.getFreshResult(std::chrono::seconds(10), [logger](auto const&) {
        auto const data = readServerData(logger);
        std::lock_guard const lock(mutex);
        lastData = data;
        return true;
    });
    std::lock_guard const lock(mutex);
    return lastData;
}

JQAlertIndication::JQAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                                     int severity)
    : CIMAlertIndication(logger, className, nameSpace, severity)
{
}

CmpiInstance JQAlertIndication::getInstance()
{
    auto instance = CIMAlertIndication::getInstance();
    JQAlertIndication::addProperties(instance);
    return instance;
}

void JQAlertIndication::addProperties(CmpiInstance& instance)
{
    instance.addProperty("Summary", _summary);
    instance.addProperty("EventCategory", static_cast<uint32_t>(_eventCategory));
    instance.addProperty("ProbableCause", static_cast<uint16_t>(_probableCause));
    instance.addProperty("ProbableCauseDescription", _probableCauseDescription);
    instance.addProperty("ProviderVersion", suiteVersion);
    if (!_otherEventCategory.empty())
        instance.addProperty("OtherEventCategory", _otherEventCategory);
    if (_eventSubCategory != 0)
        instance.addProperty("EventSubCategory", static_cast<uint32_t>(_eventSubCategory));
    if (!_networkAddresses.empty())
        instance.addProperty("NetworkAddresses", makeStringArray(_networkAddresses));
    addVariableProperties(instance);
    addDeviceProperties(instance);
    if (!_server)
        _server = readAlertingServer(_logger);
    if (_server->system)
        addSystemProperties(instance, *_server->system);
    if (_server->blade)
        addBladeProperties(instance, *_server->blade);
    instance.addProperty("ImpactedDomain", static_cast<uint16_t>(_server->blade ? 3 : 4));
}

void JQAlertIndication::setTemperatureVariables(float upperCritical, float upperFatal)
{
    constexpr uint16_t real32 = 9;
    setVariables({{"UpperThresholdCritical", real32, formatNumber(upperCritical)},
                  {"UpperThresholdFatal", real32, formatNumber(upperFatal)}});
}

void JQAlertIndication::addVariableProperties(CmpiInstance& instance) const
{
    if (_variables.empty())
        return;
    std::vector<std::string> names;
    std::vector<uint16_t> types;
    std::vector<std::string> values;
    for (auto const& [name, type, value] : _variables) {
        names.push_back(name);
        types.push_back(type);
        values.push_back(value);
    }
    instance.addProperty("VariableNames", makeStringArray(names));
    instance.addProperty("VariableTypes", makeUint16Array(types));
    instance.addProperty("VariableValues", makeStringArray(values));
}

void JQAlertIndication::addDeviceProperties(CmpiInstance& instance) const
{
    // HWFirmwareVersion and HWSerialNumber are arrays with two elements. The second element is always an empty string.
    if (!_device.logicalLocation.empty())
        instance.addProperty("HWLogicalLocation", makeStringArray({_device.logicalLocation}));
    if (!_device.physicalLocation.empty())
        instance.addProperty("HWPhysicalLocation", _device.physicalLocation);
    if (!_device.firmwareVersion.empty())
        instance.addProperty("HWFirmwareVersion", makeStringArray({_device.firmwareVersion, ""}));
    if (!_device.manufacturer.empty())
        instance.addProperty("HWManufacturer", _device.manufacturer);
    if (!_device.serialNumber.empty())
        instance.addProperty("HWSerialNumber", makeStringArray({_device.serialNumber, ""}));
    if (!_device.model.empty())
        instance.addProperty("DeviceModel", _device.model);
    if (!_device.status.empty())
        instance.addProperty("DeviceOperationalStatus", makeUint16Array(_device.status));
    if (!_device.previousStatus.empty())
        instance.addProperty("DeviceOperationalStatusPrevious", makeUint16Array(_device.previousStatus));
    if (!_device.controllerLocation.empty())
        instance.addProperty("DeviceControllerLogicalLocation", makeStringArray({_device.controllerLocation}));
}

} // namespace ZMV
