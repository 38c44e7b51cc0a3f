#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The adapter as a part that can be handled.
class ZMV_FCHBAPhysicalPackage final : public PhysicalElement {
public:
    ZMV_FCHBAPhysicalPackage(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : PhysicalElement(publisher, "ZMV_FCHBAPhysicalPackage", adapter->id()), _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
