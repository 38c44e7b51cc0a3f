#include "PciFiles.h"

#include "Bytes.h"

#include <cstdio>

namespace machine {

namespace {

// Returns the PCI configuration space of a device. All bytes are 0, except for the IDs of the device.
std::string makeConfigurationSpace(Json const& device)
{
    std::string configuration(256, '\0');
    for (auto const& [name, offset] : {std::pair("vendorId", 0x00), std::pair("deviceId", 0x02),
                                       std::pair("subVendorId", 0x2C), std::pair("subDeviceId", 0x2E)})
        configuration.replace(offset, 2, toLittleEndian(getNumber(device, name), 2));
    configuration.replace(0x08, 1, toLittleEndian(getNumber(device, "revisionId"), 1));
    return configuration;
}

template <class... Values>
std::string formatText(char const* pattern, Values... values)
{
    char text[64];
    std::snprintf(text, sizeof text, pattern, values...);
    return text;
}

// Returns the line of the file "devices" for one PCI function. A line contains the address, the vendor ID and the
// device ID, the number of the interrupt, the addresses of seven memory regions, the sizes of these regions, and the
// name of the driver. The simulated devices have no interrupts, regions and drivers.
std::string makeDeviceLine(unsigned bus, unsigned deviceAndFunction, Json const& device)
{
    auto line = formatText("%02x%02x\t%04lx%04lx\t0", bus, deviceAndFunction, getNumber(device, "vendorId"),
                           getNumber(device, "deviceId"));
    for (int i = 0; i < 14; ++i)
        line += formatText("\t%16x", 0);
    return line + "\t\n";
}

} // namespace

Files makePciFiles(Json const& pci)
{
    std::string const folder = "/proc/bus/pci/";
    Files files;
    auto& devices = files[folder + "devices"];
    for (auto const& [name, device] : pci.items()) {
        try {
            auto const address = toPciAddressBytes(name);
            unsigned const bus = static_cast<uint8_t>(address[0]);
            unsigned const deviceAndFunction = static_cast<uint8_t>(address[1]);
            devices += makeDeviceLine(bus, deviceAndFunction, device);
            files[folder + formatText("%02x/%02x.%x", bus, deviceAndFunction >> 3, deviceAndFunction & 7)] =
                makeConfigurationSpace(device);
            for (auto const& [file, id] :
                 {std::pair("vendor", "vendorId"), std::pair("device", "deviceId"),
                  std::pair("subsystem_vendor", "subVendorId"), std::pair("subsystem_device", "subDeviceId"),
                  std::pair("revision", "revisionId")})
                files["/sys/bus/pci/devices/0000:" + name + "/" + file] = formatText("0x%lx\n", getNumber(device, id));
        } catch (std::exception const& error) {
            throw MachineError("/pci/" + name, error);
        }
    }
    return files;
}

} // namespace machine
