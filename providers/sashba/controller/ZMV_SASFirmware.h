#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASFirmware final : public IdentifiedElement {
public:
    ZMV_SASFirmware(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASFirmware", "VRT:ZMV_SASFirmware-" + hba.name), _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
