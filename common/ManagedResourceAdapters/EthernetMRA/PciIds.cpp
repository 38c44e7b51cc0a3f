#include "PciIds.h"

#include "host.h"

#include <cstdio>
#include <fstream>

namespace {

std::string toFourHexDigits(uint16_t id)
{
    char text[5];
    std::snprintf(text, sizeof text, "%04x", id);
    return text;
}

std::ifstream openPciIdFile()
{
    for (auto const* path : {"/usr/share/misc/pci.ids", "/usr/share/hwdata/pci.ids"})
        if (std::ifstream file(host::resolvePath(path)); file)
            return file;
    return {};
}

} // namespace

// The file pci.ids has lines of three kinds. A vendor is followed by its devices, and each device by its subsystems:
//     1a2b  Vendor
//     <tab>3c4d  Device
//     <tab><tab>5a56 2401  Subsystem
PciIds::PciIds()
{
    std::string parents[3]; // parents[i]: key of the vendor or device to which a line with i tabs belongs
    auto file = openPciIdFile();
    for (std::string line; std::getline(file, line);) {
        auto const depth = line.find_first_not_of('\t');
        auto const end = line.find("  ");
        if (depth > 2 || end == std::string::npos || line.starts_with('#'))
            continue;
        auto key = parents[depth] + line.substr(depth, end - depth);
        std::erase(key, ' ');
        if (depth < 2)
            parents[depth + 1] = key;
        _names[key] = line.substr(end + 2);
    }
}

PciNames PciIds::getNames(PCIFunction const& device) const
{
    auto const vendorId = toFourHexDigits(device.vendorId);
    auto const deviceId = vendorId + toFourHexDigits(device.deviceId);
    return {findName(vendorId), findName(deviceId),
            findName(deviceId + toFourHexDigits(device.subVendorId) + toFourHexDigits(device.subDeviceId))};
}

std::string PciIds::findName(std::string const& key) const
{
    auto const found = _names.find(key);
    return found == _names.end() ? "" : found->second;
}
