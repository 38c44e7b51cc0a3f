#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes an Ethernet adapter as a device that controls ports.
class ZMV_EthernetPortController final : public DeviceElement {
public:
    ZMV_EthernetPortController(Publisher const& publisher, std::shared_ptr<NetworkAdapter const> const& adapter)
        : DeviceElement(publisher, "ZMV_EthernetPortController", adapter->makeId("ZMV_EthernetPortController")),
          _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkAdapter const> const _adapter;
};

} // namespace ZMV
