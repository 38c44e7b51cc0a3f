#pragma once

#include "elements.h"

#include <utility>
#include <vector>

namespace ZMV {

// What the volumes are taken from. Its total is that of their drives at the start.
class ZMV_SASStoragePool final : public IdentifiedElement {
public:
    ZMV_SASStoragePool(Publisher const& by, SasHbaRecord const& hba)
        : IdentifiedElement(by, "ZMV_SASStoragePool", numberedName("ZMV_SASStoragePool", {hba.controllerIndex})),
          _hba(hba)
    {
        for (auto const& drive : hba.phyDrvList)
            if (drive.driveUsage != SasDriveUsage::unassigned)
                _drives.emplace_back(&drive, drive.capacityMiB);
    }

    uint64_t getTotalManagedSpace() const; // MiB

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
    mutable std::vector<std::pair<SasPhyDrvRecord const*, uint32_t>> _drives; // with their capacities, 0: not told yet
};

} // namespace ZMV
