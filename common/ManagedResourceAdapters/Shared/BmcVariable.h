#pragma once

#include "BmcSession.h"

#include <array>
#include <cstdint>
#include <optional>

using BmcVariable = std::array<uint8_t, 256>;

// A variable that the BMC keeps, with zeros behind its last byte; one that does not exist is all zeros. Nothing when it
// can't be read.
inline std::optional<BmcVariable> readBmcVariable(BMC_t& bmc, char const* name)
{
    BmcVariable value = {};
    unsigned short size = value.size();
    int const result = ZMV::askBmc(BMC_EV_get, &bmc, name, value.data(), &size);
    if (result != 0 && result != BMC_NO_SUCH_VARIABLE)
        return std::nullopt;
    return value;
}
