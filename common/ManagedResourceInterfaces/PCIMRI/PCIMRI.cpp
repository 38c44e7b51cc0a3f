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

pcidev_t makeAddress(uint16_t segment, uint8_t bus, uint8_t devFn)
{
    return {segment, bus, devFn >> 3, devFn & 0x07};
}

// Reads the IDs of a PCI function from its configuration space. Returns std::nullopt if the configuration space can't
// be read, for example because the device has been removed.
std::optional<PCIFunction> readPciFunction(pcidev_t const& address)
{
    char name[32];
    std::snprintf(name, sizeof name, "/proc/bus/pci/%02x/%02x.%x", address.bus, address.device, address.function);
    // Some devices crash when more than the first 64 bytes are read. Therefore, turn off the buffer of the stream: it
    // would read more.
    std::array<uint8_t, 64> bytes;
    std::ifstream file;
    file.rdbuf()->pubsetbuf(nullptr, 0);
    file.open(host::resolvePath(name), std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), bytes.size()))
        return std::nullopt;
    auto const readId = [&](size_t offset) { return readLittleEndian<uint16_t>(bytes, offset); };
    return PCIFunction{address, readId(0x00), readId(0x02), readId(0x2C), readId(0x2E), bytes[0x08]};
}

std::vector<PCIFunction> readPciFunctions(Logger const& logger)
{
    std::ifstream list(host::resolvePath("/proc/bus/pci/devices"));
    if (!list)
        logger.error("The list of PCI devices can't be read");
    std::vector<PCIFunction> devices;
    for (std::string line; std::getline(list, line);) {
        unsigned busAndDevFn = 0; // four hexadecimal digits at the beginning of each line
        if (std::sscanf(line.c_str(), "%4x", &busAndDevFn) != 1)
            continue;
        auto const address = makeAddress(0, static_cast<uint8_t>(busAndDevFn >> 8), static_cast<uint8_t>(busAndDevFn));
        if (auto const device = readPciFunction(address))
            devices.push_back(*device);
    }
    return devices;
}

std::vector<PCISlot> readSlotsAndOnboardDevices(Logger const& logger)
{
    constexpr uint8_t lengthWithAddress = 17; // shorter records contain no PCI address
    SmBios smBios(logger);
    smBios.scan();
    std::vector<PCISlot> slots;
    for (auto const* slot : smBios.getAll<DmiSystemSlot>()) {
        if (slot->length >= lengthWithAddress)
            slots.push_back(
                {makeAddress(slot->segment, slot->bus, slot->devFn), static_cast<uint8_t>(slot->slotId), false});
    }
    for (auto const* device : smBios.getAll<DmiOnboardDevice>())
        slots.push_back({makeAddress(device->segment, device->bus, device->devFn), device->instance, true});
    return slots;
}

} // namespace

PCIMRI::PCIMRI(Logger const& logger) : devices(readPciFunctions(logger)), slots(readSlotsAndOnboardDevices(logger)) {}
