#include "PciFiles.h"

#include "Bytes.h"

#include <cstdio>

namespace machine {

namespace {

std::string makeConfiguration(Json const& facts)
{
    std::string configuration(256, '\0');
    for (auto const& [name, offset] : {std::pair("vendorId", 0x00), std::pair("deviceId", 0x02),
                                       std::pair("subVendorId", 0x2C), std::pair("subDeviceId", 0x2E)})
        configuration.replace(offset, 2, toLittleEndian(getNumber(facts, name), 2));
    configuration.replace(0x08, 1, toLittleEndian(getNumber(facts, "revisionId"), 1));
    return configuration;
}

template <class... Values>
std::string format(char const* pattern, Values... values)
{
    char text[64];
    std::snprintf(text, sizeof text, pattern, values...);
    return text;
}

// Bus and function, ids, interrupt, seven regions with their sizes, driver.
std::string makeLine(unsigned bus, unsigned devFn, Json const& facts)
{
    auto line =
        format("%02x%02x\t%04lx%04lx\t0", bus, devFn, getNumber(facts, "vendorId"), getNumber(facts, "deviceId"));
    for (int i = 0; i < 14; ++i)
        line += format("\t%16x", 0);
    return line + "\t\n";
}

} // namespace

Files makePciFiles(Json const& pci)
{
    std::string const folder = "/proc/bus/pci/";
    Files files;
    auto& devices = files[folder + "devices"];
    for (auto const& [name, facts] : pci.items()) {
        try {
            auto const address = toPciAddressBytes(name);
            unsigned const bus = static_cast<uint8_t>(address[0]);
            unsigned const devFn = static_cast<uint8_t>(address[1]);
            devices += makeLine(bus, devFn, facts);
            files[folder + format("%02x/%02x.%x", bus, devFn >> 3, devFn & 7)] = makeConfiguration(facts);
        } catch (std::exception const& error) {
            throw MachineError("/pci/" + name, error);
        }
    }
    return files;
}

} // namespace machine
