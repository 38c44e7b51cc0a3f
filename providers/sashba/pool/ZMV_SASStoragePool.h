#pragma once

#include "elements.h"

namespace ZMV {

// What the volumes are taken from.
class ZMV_SASStoragePool final : public IdentifiedElement {
public:
    ZMV_SASStoragePool(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASStoragePool", numberedName("ZMV_SASStoragePool", {hba.controllerIndex})),
          _hba(hba)
    {
    }

    uint64_t getTotalManagedSpace() const; // MiB

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
