#pragma once

#include "orbmc.h"

#include <array>
#include <cstdint>
#include <optional>

// A variable that the BMC keeps, with zeros behind its last byte; nothing when it can't be read.
inline std::optional<std::array<uint8_t, 256>> readBmcVariable(BMC_t& bmc, char const* name)
{
    std::array<uint8_t, 256> value = {};
    unsigned short size = value.size();
    if (BMC_EV_get(&bmc, name, value.data(), &size))
        return std::nullopt;
    return value;
}
