#include "PCIDeviceMRA.h"

#include "MRAProtocol.h"
#include "PCIMRI.h"

int PCIDeviceMRADataObject::getSubVendorID(unsigned short& id) const
{
    id = _subVendorId;
    return MRA_VALID;
}

int PCIDeviceMRADataObject::getSubDeviceID(unsigned short& id) const
{
    id = _subDeviceId;
    return MRA_VALID;
}

int PCIDeviceMRADataObject::getPCITuple(pcidev_t& address) const
{
    address = _address;
    return MRA_VALID;
}

PCIDeviceMRA::PCIDeviceMRA(Logger const& logger)
{
    for (auto const& device : PCIMRI(makeClassLogger(logger, "PCIDeviceMRA")).devices)
        _devices.emplace_back(device.address, device.subVendorId, device.subDeviceId);
}

int PCIDeviceMRA::getFirstData(bool forceGet, PCIDeviceMRADataObject** data)
{
    _nextIndex = 0;
    return getNextData(forceGet, data);
}

int PCIDeviceMRA::getNextData(bool, PCIDeviceMRADataObject** data)
{
    if (_nextIndex == _devices.size())
        return MRA_NO_MORE_DATA;
    *data = &_devices[_nextIndex++];
    return MRA_OK;
}

PCIDeviceMRA* pciDeviceMRAFactory(Logger& logger)
{
    return new PCIDeviceMRA(logger);
}
