// Functions for the view classes, whose names begin with "JQVC". These classes describe controllers, drives and volumes
// with few properties and simple keys, in addition to the complete model in the namespace "root/vrt". They show the
// newest status of the hardware, without waiting for the next pass.
#pragma once

#include "elements.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace ZMV {

inline constexpr char const* viewNameSpace = "root/cimv2";

// Returns, for example, "JQVZ1".
inline std::string makeViewName(Controller const& controller)
{
    return "JQVZ" + std::to_string(controller.index);
}

// Returns, for example, "279GB".
template <class Disk>
std::string formatSize(Disk const& disk)
{
    return std::to_string((disk.getTotalBlocks() >> 20) * disk.getBlockSize() >> 10) + "GB";
}

// Returns the position, starting from 1, of the first disk for which the getter returns the value.
template <class Disk, class Value, class Getter>
std::string findPosition(std::vector<Disk> const& disks, Value const& value, Getter getter)
{
    return std::to_string(std::ranges::find(disks, value, getter) - disks.begin() + 1);
}

} // namespace ZMV
