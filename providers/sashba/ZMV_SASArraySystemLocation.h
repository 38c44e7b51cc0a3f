/*
 * Identifies the location of an adapter by its slot number: slot 3 gives the identifier
 * "PCISLOT-3" and the position "3".
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASArraySystemLocation final : public LocationElement {
public:
    ZMV_SASArraySystemLocation(Publisher const& by, SasHbaRecord const& hba)
        : LocationElement(by, "ZMV_SASArraySystemLocation", "PCISLOT-" + std::to_string(hba.slotNumber)), _hba(hba)
    {
    }

private:
    std::string physicalPosition() const override { return std::to_string(_hba.slotNumber); }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    // Held by reference, so the record must outlive this instance.
    SasHbaRecord const& _hba;
};

} // namespace ZMV
