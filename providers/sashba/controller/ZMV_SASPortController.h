#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASPortController final : public ArrayDevice {
public:
    ZMV_SASPortController(Publisher const& by, SasHbaRecord const& hba)
        : ArrayDevice(by, "ZMV_SASPortController", hba.name, hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
