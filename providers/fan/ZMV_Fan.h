#pragma once

#include "FanBay.h"

namespace ZMV {

class ZMV_Fan final : public BayDevice {
public:
    ZMV_Fan(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan)
        : BayDevice(logger, nameSpace, "ZMV_Fan", bayOf(fan)), _fan(fan)
    {
    }

private:
    std::vector<char const*> leadingKeys() override { return deviceIdFirst(); }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    int unreadableAtStart() const override { return BayStatus::unknown; }
    void sendAlerts(Change const& change, Pass const& pass) override;

    FanMRADataObject const _fan;
};

} // namespace ZMV
