// The adapter for the server's PCI devices. Each function of a device has a record of its own.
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

    // These functions set `data` to the next record, which the adapter owns, and return MRA_OK. They return
    // MRA_NO_MORE_DATA if there is no further record. The parameter forceGet is ignored.
    int getFirstData(bool forceGet, PCIDeviceMRADataObject** data);
    int getNextData(bool forceGet, PCIDeviceMRADataObject** data);

private:
    int _getNextDevice(PCIDeviceMRADataObject** data);

    std::vector<PCIDeviceMRADataObject> _devices;
    size_t _nextIndex = 0;
};

// The caller owns the adapter.
PCIDeviceMRA* pciDeviceMRAFactory(Logger& logger);
