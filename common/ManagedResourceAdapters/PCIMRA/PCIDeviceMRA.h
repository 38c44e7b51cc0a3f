// The PCI functions of the server, one after another.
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

    // Each answers 0.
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

    // 0: the object is filled in, it belongs to the adapter; 2: there is none, or none left. The flag changes nothing.
    int getFirstData(bool forceGet, PCIDeviceMRADataObject** data);
    int getNextData(bool forceGet, PCIDeviceMRADataObject** data);

private:
    int _deliverNext(PCIDeviceMRADataObject** data);

    std::vector<PCIDeviceMRADataObject> _devices;
    size_t _next = 0;
};

PCIDeviceMRA* pciDeviceMRAFactory(Logger& logger); // the caller's
