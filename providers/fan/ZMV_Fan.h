/*
 * Represents a fan as a CIM instance with its own properties and alerts, built on a shared Fan.
 */
#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_Fan final : public PluggedDeviceElement {
public:
    ZMV_Fan(Publisher const& publisher, std::shared_ptr<Fan> const& fan)
        : PluggedDeviceElement(publisher, "ZMV_Fan", fan), _fan(fan)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    std::vector<int> findEvents(Change const& change) const override;
    Alert makeAlert(int event) const override;

    // The same object as the base class gets, kept with its full type for the fan's speeds.
    std::shared_ptr<Fan const> const _fan;
};

} // namespace ZMV
