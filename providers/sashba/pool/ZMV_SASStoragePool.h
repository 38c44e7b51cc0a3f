#pragma once

#include "elements.h"

namespace ZMV {

// The pool from which the space of all volumes is allocated.
class ZMV_SASStoragePool final : public IdentifiedElement {
public:
    ZMV_SASStoragePool(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASStoragePool",
                            makeNumberedName("ZMV_SASStoragePool", {hba.controllerIndex})),
          _hba(hba)
    {
    }

    uint64_t getTotalManagedSpace() const; // in MiB

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
