#pragma once

#include "elements.h"

namespace ZMV {

// Describes which redundancy the volumes of a pool can have.
class ZMV_SASStorageCapabilities final : public IdentifiedElement {
public:
    enum class Pool { primordial, primordialNoRaid, storage };

    ZMV_SASStorageCapabilities(Publisher const& publisher, SasHbaRecord const& hba, Pool pool);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
    Pool const _pool;
};

} // namespace ZMV
