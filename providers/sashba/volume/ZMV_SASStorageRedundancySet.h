#pragma once

#include "elements.h"

namespace ZMV {

// The set of all drives of a volume. Only volumes with a spare drive have a redundancy set.
class ZMV_SASStorageRedundancySet final : public IdentifiedElement {
public:
    ZMV_SASStorageRedundancySet(Publisher const& publisher, SasHbaRecord const& hba, SasLogDrvRecord const& volume)
        : IdentifiedElement(
              publisher, "ZMV_SASStorageRedundancySet",
              makeNumberedName("ZMV_SASStorageRedundancySet", {hba.controllerIndex, volume.logDrvNumber})),
          _volume(volume)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasLogDrvRecord const& _volume;
};

} // namespace ZMV
