// What the views have in common: short pictures of the controllers and their disks under simple keys, beside the full
// model. They tell the newest state, without waiting for a pass.
#pragma once

#include "Controller.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace ZMV {

inline constexpr char const* viewNameSpace = "root/cimv2";

namespace health {
inline constexpr uint16_t unknown = 0, ok = 5, degraded = 10, majorFailure = 20;
}

// "JQVZ1"
inline std::string viewNameOf(Controller const& controller)
{
    return "JQVZ" + std::to_string(controller.index);
}

// "279GB"
template <class Disk>
std::string sizeOf(Disk const& disk)
{
    return std::to_string((disk.getTotalBlocks() >> 20) * disk.getBlockSize() >> 10) + "GB";
}

// The place of a drive among those of its controller, from 1. The value that the getter tells is one of them.
template <class Value, class Getter>
std::string numberOf(std::vector<RilexPhysicalDisk> const& drives, Value const& value, Getter getter)
{
    return std::to_string(std::ranges::find(drives, value, getter) - drives.begin() + 1);
}

} // namespace ZMV
