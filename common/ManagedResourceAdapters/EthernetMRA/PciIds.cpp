#include "PciIds.h"

#include "host.h"

#include <cstdio>
#include <fstream>

namespace {

std::string hexadecimal(uint16_t id)
{
    char text[5];
    std::snprintf(text, sizeof text, "%04x", id);
    return text;
}

std::ifstream openList()
{
    for (auto const* place : {"/usr/share/misc/pci.ids", "/usr/share/hwdata/pci.ids"})
        if (std::ifstream file(host::resolvePath(place)); file)
            return file;
    return {};
}

} // namespace

// "1a2b  Vendor", below it "<tab>3c4d  Device", below that "<tab><tab>5a56 2401  Subsystem".
PciIds::PciIds()
{
    std::string parents[3]; // the ids above a line of each depth
    auto file = openList();
    for (std::string line; std::getline(file, line);) {
        auto const depth = line.find_first_not_of('\t');
        auto const end = line.find("  ");
        if (depth > 2 || end == std::string::npos || line.starts_with('#'))
            continue;
        auto ids = parents[depth] + line.substr(depth, end - depth);
        std::erase(ids, ' ');
        if (depth < 2)
            parents[depth + 1] = ids;
        _names[ids] = line.substr(end + 2);
    }
}

PciNames PciIds::namesOf(PCIFunction const& device) const
{
    auto const vendorId = hexadecimal(device.vendorId);
    auto const deviceId = vendorId + hexadecimal(device.deviceId);
    return {find(vendorId), find(deviceId),
            find(deviceId + hexadecimal(device.subVendorId) + hexadecimal(device.subDeviceId))};
}

std::string PciIds::find(std::string const& ids) const
{
    auto const found = _names.find(ids);
    return found == _names.end() ? "" : found->second;
}
