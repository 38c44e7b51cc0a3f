#pragma once

#include "elements.h"

namespace ZMV {

// The processor that monitors the fans, power supplies and temperature sensors of an enclosure.
class ZMV_SASStorageEnclosureProcessor final : public NamedElement {
public:
    ZMV_SASStorageEnclosureProcessor(Publisher const& publisher, SasHbaRecord const& hba, SasBoxRecord const& box)
        : NamedElement(publisher, "ZMV_SASStorageEnclosureProcessor",
                       makeNumberedName("ZMV_SASStorageEnclosureProcessor", {hba.controllerIndex, box.boxNumber})),
          _box(box)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
