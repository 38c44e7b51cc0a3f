#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents an adapter as a physical part.
class ZMV_FCHBAPhysicalPackage final : public PhysicalElement {
public:
    ZMV_FCHBAPhysicalPackage(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : PhysicalElement(publisher, "ZMV_FCHBAPhysicalPackage", adapter->getId()), _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
