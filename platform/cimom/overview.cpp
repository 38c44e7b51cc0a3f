#include "overview.h"

#include "text.h"

#include <operationalStatus.h>

#include <iomanip>
#include <sstream>

namespace cimom {

namespace {

constexpr char const* nameSpace = "root/vrt";

// What counts as a device, whoever publishes it.
constexpr struct {
    char const* className;
    char const* name;
} devices[] = {
    {"CIM_Fan", "fans"},
    {"CIM_PowerSupply", "power supplies"},
    {"CIM_Processor", "processors"},
    {"ZMV_ManagementProcessor", "management processors"},
    {"ZMV_BladeEnclosureCS", "enclosures"},
    {"CIM_PhysicalMemory", "memory modules"},
    {"CIM_NetworkPort", "ports"},
    {"CIM_DiskDrive", "drives"},
    {"CIM_StorageVolume", "volumes"},
};

// The devices of each provider: "drives: 8, volumes: 2".
std::map<std::string, std::string> countDevices(ObjectManager& manager, Context const& context)
{
    std::map<std::string, std::string> texts;
    for (auto const& [className, name] : devices) {
        std::map<std::string, int> numbers;
        for (auto const& path : manager.enumerateInstanceNames(context, {nameSpace, className}).all<ObjectPath>())
            if (auto const* entry = manager.registry().publisher(nameSpace, path.className.text))
                ++numbers[entry->provider];
        for (auto const& [provider, number] : numbers) {
            auto& text = texts[provider];
            text += (text.empty() ? "" : ", ") + std::string(name) + ": " + std::to_string(number);
        }
    }
    return texts;
}

} // namespace

std::string overviewOf(ObjectManager& manager, Context const& context)
{
    if (!manager.registry().knows("ZMV_ComputerSystem"))
        return {};
    std::ostringstream text;
    auto const addLine = [&](std::string const& name, std::string const& status, std::string const& details) {
        text << std::left << std::setw(40) << name << std::setw(12) << status + ' ' << details << '\n';
    };
    for (auto const& system : manager.enumerateInstances(context, {nameSpace, "ZMV_ComputerSystem"}).all<Instance>()) {
        auto const& facts = system.properties;
        addLine(facts.text("Name"), facts.text("Status"), facts.text("Model"));
    }
    auto const collections = manager.enumerateInstances(context, {nameSpace, "CIM_SystemSpecificCollection"});
    auto devicesOf = countDevices(manager, context);
    for (auto const& collection : collections.all<Instance>()) {
        auto const* const status = collection.properties.find("GroupOperationalStatus");
        if (!status) // a redundancy set
            continue;
        auto const worst = ZMV::opstatusFromUint16(status->as<Array>()->values.at(0).data().value.uint16);
        addLine("    " + collection.properties.text("Caption"), ZMV::opstatusToString(worst),
                devicesOf[manager.registry().publisher(nameSpace, collection.path.className.text)->provider]);
    }
    for (auto const& failure : collections.failures)
        text << toText(failure) << '\n';
    return text.str();
}

} // namespace cimom
