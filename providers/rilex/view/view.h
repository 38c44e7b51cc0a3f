// What the views have in common: short pictures of the controllers and their disks under simple keys, beside the full
// model. They tell the newest state, without waiting for a pass.
#pragma once

#include "elements.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace ZMV {

inline constexpr char const* viewNameSpace = "root/cimv2";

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

// The number of a disk among those of its controller, from 1. It is the one whose getter tells the value.
template <class Disk, class Value, class Getter>
std::string numberOf(std::vector<Disk> const& disks, Value const& value, Getter getter)
{
    return std::to_string(std::ranges::find(disks, value, getter) - disks.begin() + 1);
}

} // namespace ZMV
