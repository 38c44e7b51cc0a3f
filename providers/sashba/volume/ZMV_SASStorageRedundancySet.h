#pragma once

#include "elements.h"

namespace ZMV {

// The drives of a volume that has a spare.
class ZMV_SASStorageRedundancySet final : public IdentifiedElement {
public:
    ZMV_SASStorageRedundancySet(Publisher const& publisher, SasHbaRecord const& hba, SasLogDrvRecord const& volume)
        : IdentifiedElement(publisher, "ZMV_SASStorageRedundancySet",
                            numberedName("ZMV_SASStorageRedundancySet", {hba.controllerIndex, volume.logDrvNumber})),
          _volume(volume)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasLogDrvRecord const& _volume;
};

} // namespace ZMV
