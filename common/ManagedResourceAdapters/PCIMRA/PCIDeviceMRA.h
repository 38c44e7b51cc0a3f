// The adapter for the server's PCI devices. If a device has several PCI functions, each function has a record of its
// own.
#pragma once

#include "Logger.h"
#include "pcidev.h"

#include <cstddef>
#include <vector>

class PCIDeviceMRADataObject {
public:
    PCIDeviceMRADataObject(pcidev_t const& address, unsigned short subVendorId, unsigned short subDeviceId)
        : _address(address), _subVendorId(subVendorId), _subDeviceId(subDeviceId)
    {
    }

    // All getters return MRA_VALID.
    int getSubVendorID(unsigned short& id) const;
    int getSubDeviceID(unsigned short& id) const;
    // Copies the PCI address: the numbers of the segment, the bus, the device and the function.
    int getPCITuple(pcidev_t& address) const;

private:
    pcidev_t _address;
    unsigned short _subVendorId;
    unsigned short _subDeviceId;
};

class PCIDeviceMRA {
public:
    explicit PCIDeviceMRA(Logger const& logger);
    virtual ~PCIDeviceMRA() = default;

    // getFirstData() and getNextData() set `*data` to the first or next record and return MRA_OK. The adapter owns the
    // record. If there are no more records, both functions return MRA_NO_MORE_DATA. The parameter forceGet is ignored.
    int getFirstData(bool forceGet, PCIDeviceMRADataObject** data);
    int getNextData(bool forceGet, PCIDeviceMRADataObject** data);

private:
    std::vector<PCIDeviceMRADataObject> _devices;
    size_t _nextIndex = 0;
};

// Creates an adapter, which the caller owns.
PCIDeviceMRA* pciDeviceMRAFactory(Logger& logger);
