#pragma once

#include "elements.h"

namespace ZMV {

// The port through which the host accesses the adapter.
class ZMV_SASDAPort final : public ArrayDevice {
public:
    ZMV_SASDAPort(Publisher const& publisher, SasHbaRecord const& hba)
        : ArrayDevice(publisher, "ZMV_SASDAPort", hba.name, hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
