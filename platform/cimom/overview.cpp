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

// The classes whose instances the status screen counts as devices. Each device is counted in the line of the hardware
// area whose provider publishes the device.
constexpr struct {
    char const* className;
    char const* singular;
    char const* plural;
} deviceKinds[] = {
    {"CIM_Fan", "fan", "fans"},
    {"CIM_PowerSupply", "power supply", "power supplies"},
    {"CIM_Processor", "processor", "processors"},
    {"ZMV_ManagementProcessor", "management processor", "management processors"},
    {"ZMV_BladeEnclosureCS", "enclosure", "enclosures"},
    {"ZMV_MemoryBoard", "board", "boards"},
    {"CIM_PhysicalMemory", "memory module", "memory modules"},
    {"CIM_EthernetPort", "port", "ports"},
    {"CIM_FCPort", "port", "ports"},
    {"ZMV_VZArrayController", "controller", "controllers"},
    {"ZMV_SASArrayController", "controller", "controllers"},
    {"ZMV_VZStorageEnclosureProcessor", "enclosure", "enclosures"},
    {"ZMV_SASStorageEnclosureProcessor", "enclosure", "enclosures"},
    {"CIM_DiskDrive", "drive", "drives"},
    {"CIM_StorageVolume", "volume", "volumes"},
};

std::string formatLine(std::string const& name, std::string const& status, std::string const& details)
{
    std::ostringstream line;
    line << std::left << std::setw(40) << name + "  " << std::setw(12) << status + "  " << details << '\n';
    return line.str();
}

// Returns the first status in the list that the property contains. Returns OK if the property is missing.
ZMV::operationalStatus getStatus(Instance const& instance, char const* property)
{
    auto const* const statuses = instance.properties.find(property);
    return statuses ? ZMV::opstatusFromUint16(statuses->as<Array>()->values.at(0).data().value.uint16)
                    : ZMV::operationalStatus::ok;
}

// Returns the name under which the status screen shows a device. Adds the MAC address of a port, or the name of the
// controller to which the device belongs, in parentheses, because several devices may have the same name.
std::string makeDisplayName(ObjectManager& manager, Context const& context, Instance const& device)
{
    auto name = device.properties.getText("BankLabel"); // the label next to the socket of a memory module
    if (name.empty())
        name = device.properties.getText("ElementName");
    // For example, the ElementName of a RAID drive is empty if its controller has no path to the drive.
    if (name.empty())
        name = device.properties.getText("DeviceID");
    auto addition = device.properties.getText("PermanentAddress");
    if (addition.empty()) {
        auto const systems = manager.getAssociated(&CMPIAssociationMIFT::associators, context, device.path,
                                                   "CIM_SystemComponent", nullptr, nullptr, nullptr, nullptr);
        for (auto const& system : systems.getAll<Instance>())
            addition = system.properties.getText("ElementName");
    }
    return addition.empty() || addition == name || addition == getHostName() ? name : name + " (" + addition + ")";
}

struct DeviceSummary {
    std::string counts;      // for example, "drives: 8, volumes: 2"
    std::string brokenLines; // a line for each device that is not OK
};

// Returns a summary of the devices of each provider, by the name of the provider.
std::map<std::string, DeviceSummary> summarizeDevices(ObjectManager& manager, Context const& context)
{
    std::map<std::string, DeviceSummary> summaries;
    for (auto const& [className, singular, plural] : deviceKinds) {
        std::map<std::string, int> countsByProvider;
        for (auto const& device : manager.enumerateInstances(context, {nameSpace, className}).getAll<Instance>()) {
            auto const* published = manager.registry().findPublishedClass(nameSpace, device.path.className.text);
            if (!published)
                continue;
            ++countsByProvider[published->provider];
            auto const status = getStatus(device, "OperationalStatus");
            if (ZMV::getWorseStatus(ZMV::operationalStatus::ok, status) == ZMV::operationalStatus::ok)
                continue;
            summaries[published->provider].brokenLines +=
                formatLine("        " + std::string(singular), ZMV::opstatusToString(status),
                           makeDisplayName(manager, context, device));
        }
        for (auto const& [provider, count] : countsByProvider) {
            auto& text = summaries[provider].counts;
            text += (text.empty() ? "" : ", ") + std::string(plural) + ": " + std::to_string(count);
        }
    }
    return summaries;
}

} // namespace

std::string makeOverview(ObjectManager& manager, Context const& context)
{
    if (!manager.registry().hasClass("ZMV_ComputerSystem"))
        return {};
    std::string text;
    for (auto const& system :
         manager.enumerateInstances(context, {nameSpace, "ZMV_ComputerSystem"}).getAll<Instance>()) {
        auto const& properties = system.properties;
        text += formatLine(properties.getText("Name"), properties.getText("Status"), properties.getText("Model"));
    }
    auto const collections = manager.enumerateInstances(context, {nameSpace, "CIM_SystemSpecificCollection"});
    auto summaries = summarizeDevices(manager, context);
    for (auto const& collection : collections.getAll<Instance>()) {
        if (!collection.properties.find("GroupOperationalStatus")) // for example, a redundancy set
            continue;
        auto const& summary =
            summaries[manager.registry().findPublishedClass(nameSpace, collection.path.className.text)->provider];
        text += formatLine("    " + collection.properties.getText("Caption"),
                           ZMV::opstatusToString(getStatus(collection, "GroupOperationalStatus")), summary.counts) +
                summary.brokenLines;
    }
    for (auto const& failure : collections.failures)
        machine::Machine::current().reportError(failure.what());
    return text;
}

} // namespace cimom
