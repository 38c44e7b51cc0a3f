/*
 * Represents the speed sensor of a fan, with a description of its own.
 */
#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanSpeedSensor final : public PluggedSensor {
public:
    ZMV_FanSpeedSensor(Publisher const& publisher, std::shared_ptr<Fan const> const& fan);

private:
    std::string getDescription() const override;
};

} // namespace ZMV
