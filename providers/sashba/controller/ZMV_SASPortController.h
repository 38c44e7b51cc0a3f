#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASPortController final : public ArrayDevice {
public:
    ZMV_SASPortController(Publisher const& publisher, SasHbaRecord const& hba)
        : ArrayDevice(publisher, "ZMV_SASPortController", hba.name, hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
