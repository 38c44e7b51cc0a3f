#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents an adapter as a device that controls ports.
class ZMV_FCHBAPortController final : public DeviceElement {
public:
    ZMV_FCHBAPortController(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : DeviceElement(publisher, "ZMV_FCHBAPortController", adapter->getIdWithSerialNumber()), _adapter(adapter)
    {
    }

private:
    SystemName getSystemName() const override { return {fcSystemClassName, ZMVUtil::getHostName()}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
