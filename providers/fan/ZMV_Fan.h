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
    std::vector<int> eventsOf(Change const& change) const override;
    Alert alertOf(int event) const override;

    std::shared_ptr<Fan const> const _fan;
};

} // namespace ZMV
