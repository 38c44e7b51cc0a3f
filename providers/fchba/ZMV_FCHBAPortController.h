#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The adapter as a device.
class ZMV_FCHBAPortController final : public DeviceElement {
public:
    ZMV_FCHBAPortController(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : DeviceElement(publisher, "ZMV_FCHBAPortController", adapter->idWithSerialNumber()), _adapter(adapter)
    {
    }

private:
    SystemName system() const override { return {fcSystemClass, ZMVUtil::getHostName()}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
