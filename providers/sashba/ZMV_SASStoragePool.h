#pragma once

#include "elements.h"

namespace ZMV {

// What the volumes are taken from. Its total stays what it was at the start.
class ZMV_SASStoragePool final : public IdentifiedElement {
public:
    ZMV_SASStoragePool(Publisher const& by, SasHbaRecord const& hba)
        : IdentifiedElement(by, "ZMV_SASStoragePool", numberedName("ZMV_SASStoragePool", {hba.controllerIndex})),
          _hba(hba),
          _totalManagedSpace(capacityOf(hba, true))
    {
    }

    uint64_t getTotalManagedSpace() const { return _totalManagedSpace; } // MiB

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
    uint64_t const _totalManagedSpace;
};

} // namespace ZMV
