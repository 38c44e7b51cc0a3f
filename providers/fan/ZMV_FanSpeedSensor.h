#pragma once

#include "FanBay.h"

namespace ZMV {

class ZMV_FanSpeedSensor final : public BaySensor {
public:
    ZMV_FanSpeedSensor(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan);

private:
    std::optional<Reading> read() const override;
    std::string description() const override;

    FanMRADataObject const _fan;
};

} // namespace ZMV
