#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_Fan final : public PluggedDeviceElement {
public:
    ZMV_Fan(Publisher const& by, std::shared_ptr<Fan> const& fan) : PluggedDeviceElement(by, "ZMV_Fan", fan), _fan(fan)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void sendAlerts(Change const& change, CmpiCpp::CmpiContext const& context) override;

    std::shared_ptr<Fan const> const _fan;
};

} // namespace ZMV
