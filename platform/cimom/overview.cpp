#include "overview.h"

#include "HostInstances.h"
#include "text.h"

#include <Machine.h>
#include <operationalStatus.h>

#include <iomanip>
#include <sstream>

namespace cimom {

namespace {

constexpr char const* nameSpace = "root/vrt";

// What counts as a device, whoever publishes it.
constexpr struct {
    char const* className;
    char const* one;
    char const* several;
} devices[] = {
    {"CIM_Fan", "fan", "fans"},
    {"CIM_PowerSupply", "power supply", "power supplies"},
    {"CIM_Processor", "processor", "processors"},
    {"ZMV_ManagementProcessor", "management processor", "management processors"},
    {"ZMV_BladeEnclosureCS", "enclosure", "enclosures"},
    {"ZMV_MemoryBoard", "board", "boards"},
    {"CIM_PhysicalMemory", "memory module", "memory modules"},
    {"CIM_NetworkPort", "port", "ports"},
    {"ZMV_VZArrayController", "controller", "controllers"},
    {"ZMV_SASArrayController", "controller", "controllers"},
    {"ZMV_VZStorageEnclosureProcessor", "enclosure", "enclosures"},
    {"ZMV_SASStorageEnclosureProcessor", "enclosure", "enclosures"},
    {"CIM_DiskDrive", "drive", "drives"},
    {"CIM_StorageVolume", "volume", "volumes"},
};

std::string lineOf(std::string const& name, std::string const& status, std::string const& details)
{
    std::ostringstream line;
    line << std::left << std::setw(40) << name + "  " << std::setw(12) << status + "  " << details << '\n';
    return line.str();
}

// The first one counts; OK when there is none.
ZMV::operationalStatus statusOf(Instance const& instance, char const* property)
{
    auto const* const statuses = instance.properties.find(property);
    return statuses ? ZMV::opstatusFromUint16(statuses->as<Array>()->values.at(0).data().value.uint16)
                    : ZMV::operationalStatus::ok;
}

// With what tells it from others of that name: its address, or the controller that it belongs to.
std::string nameOf(ObjectManager& manager, Context const& context, Instance const& device)
{
    auto name = device.properties.text("BankLabel"); // which stands beside a memory module's socket
    if (name.empty())
        name = device.properties.text("ElementName");
    if (name.empty()) // a drive on no path
        name = device.properties.text("DeviceID");
    auto addition = device.properties.text("PermanentAddress");
    if (addition.empty()) {
        auto const systems = manager.associated(&CMPIAssociationMIFT::associators, context, device.path,
                                                "CIM_SystemComponent", nullptr, nullptr, nullptr, nullptr);
        for (auto const& system : systems.all<Instance>())
            addition = system.properties.text("ElementName");
    }
    return addition.empty() || addition == name || addition == hostName() ? name : name + " (" + addition + ")";
}

struct Devices {
    std::string numbers; // "drives: 8, volumes: 2"
    std::string broken;  // a line for each one that isn't well
};

// Those of each provider.
std::map<std::string, Devices> findDevices(ObjectManager& manager, Context const& context)
{
    std::map<std::string, Devices> all;
    for (auto const& [className, one, several] : devices) {
        std::map<std::string, int> numbers;
        for (auto const& device : manager.enumerateInstances(context, {nameSpace, className}).all<Instance>()) {
            auto const* entry = manager.registry().publisher(nameSpace, device.path.className.text);
            if (!entry)
                continue;
            ++numbers[entry->provider];
            auto const status = statusOf(device, "OperationalStatus");
            if (ZMV::getWorseStatus(ZMV::operationalStatus::ok, status) == ZMV::operationalStatus::ok)
                continue;
            all[entry->provider].broken +=
                lineOf("        " + std::string(one), ZMV::opstatusToString(status), nameOf(manager, context, device));
        }
        for (auto const& [provider, number] : numbers) {
            auto& text = all[provider].numbers;
            text += (text.empty() ? "" : ", ") + std::string(several) + ": " + std::to_string(number);
        }
    }
    return all;
}

} // namespace

std::string overviewOf(ObjectManager& manager, Context const& context)
{
    if (!manager.registry().knows("ZMV_ComputerSystem"))
        return {};
    std::string text;
    for (auto const& system : manager.enumerateInstances(context, {nameSpace, "ZMV_ComputerSystem"}).all<Instance>()) {
        auto const& facts = system.properties;
        text += lineOf(facts.text("Name"), facts.text("Status"), facts.text("Model"));
    }
    auto const collections = manager.enumerateInstances(context, {nameSpace, "CIM_SystemSpecificCollection"});
    auto all = findDevices(manager, context);
    for (auto const& collection : collections.all<Instance>()) {
        if (!collection.properties.find("GroupOperationalStatus")) // a redundancy set
            continue;
        auto const& devices = all[manager.registry().publisher(nameSpace, collection.path.className.text)->provider];
        text += lineOf("    " + collection.properties.text("Caption"),
                       ZMV::opstatusToString(statusOf(collection, "GroupOperationalStatus")), devices.numbers) +
                devices.broken;
    }
    for (auto const& failure : collections.failures)
        machine::Machine::current().reportError(failure.what());
    return text;
}

} // namespace cimom
