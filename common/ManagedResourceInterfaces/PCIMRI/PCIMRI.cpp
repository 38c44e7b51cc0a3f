#include "PCIMRI.h"

#include "LittleEndian.h"
#include "SmBios.h"
#include "host.h"

#include <array>
#include <cstdio>
#include <fstream>
#include <optional>
#include <string>

namespace {

pcidev_t addressOf(uint16_t segment, uint8_t bus, uint8_t devFn)
{
    return {segment, bus, devFn >> 3, devFn & 0x07};
}

// The ids stand in the first 64 bytes of a function's configuration, which every user may read. Nothing when the
// function has gone meanwhile.
std::optional<PCIFunction> readDevice(pcidev_t const& address)
{
    char name[32];
    std::snprintf(name, sizeof name, "/proc/bus/pci/%02x/%02x.%x", address.bus, address.device, address.function);
    std::array<uint8_t, 64> bytes;
    std::ifstream file(host::resolvePath(name), std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), bytes.size()))
        return std::nullopt;
    auto const id = [&](size_t offset) { return readLittleEndian<uint16_t>(bytes, offset); };
    return PCIFunction{address, id(0x00), id(0x02), id(0x2C), id(0x2E), bytes[0x08]};
}

// A line of the list begins with bus, device and function in four hexadecimal digits.
std::vector<PCIFunction> readDevices(Logger const& logger)
{
    std::ifstream list(host::resolvePath("/proc/bus/pci/devices"));
    if (!list)
        logger.error("The list of PCI devices can't be read");
    std::vector<PCIFunction> devices;
    for (std::string line; std::getline(list, line);) {
        unsigned place = 0;
        if (std::sscanf(line.c_str(), "%4x", &place) != 1)
            continue;
        if (auto const device = readDevice(addressOf(0, static_cast<uint8_t>(place >> 8), static_cast<uint8_t>(place))))
            devices.push_back(*device);
    }
    return devices;
}

std::vector<PCISlot> readSlots(Logger const& logger)
{
    constexpr uint8_t lengthWithAddress = 17;
    SmBios smBios(logger);
    smBios.scan();
    std::vector<PCISlot> slots;
    std::vector<DmiSystemSlot*> systemSlots;
    smBios.getSystemSlots(systemSlots);
    for (auto const* slot : systemSlots) {
        if (slot->length >= lengthWithAddress)
            slots.push_back(
                {addressOf(slot->segment, slot->bus, slot->devFn), static_cast<uint8_t>(slot->slotId), false});
    }
    std::vector<DmiOnboardDevice*> onboardDevices;
    smBios.getOnboardDevices(onboardDevices);
    for (auto const* device : onboardDevices)
        slots.push_back({addressOf(device->segment, device->bus, device->devFn), device->instance, true});
    return slots;
}

} // namespace

PCIMRI::PCIMRI(Logger const& logger) : devices(readDevices(logger)), slots(readSlots(logger)) {}
