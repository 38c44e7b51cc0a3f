/*
 * Ties a port to its CIM device instance. The device ID combines the WWNs of adapter and port, and
 * the shared FcPort supplies the state when addProperties() runs.
 */
#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents a port as a device.
class ZMV_FCHBAFCPort final : public DeviceElement {
public:
    ZMV_FCHBAFCPort(Publisher const& publisher, std::shared_ptr<FcPort const> const& port)
        : DeviceElement(publisher, "ZMV_FCHBAFCPort", port->getId()), _port(port)
    {
    }

private:
    // The system is identified by the node WWN, so ports of adapters with the same node WWN name
    // the same system.
    SystemName getSystemName() const override { return {fcSystemClassName, _port->adapter->nodeWWN}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcPort const> const _port;
};

} // namespace ZMV
