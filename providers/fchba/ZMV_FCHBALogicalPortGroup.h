#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The group of the ports of all adapters that have the same node WWN (world wide name).
class ZMV_FCHBALogicalPortGroup final : public IdentifiedElement {
public:
    ZMV_FCHBALogicalPortGroup(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : IdentifiedElement(publisher, "ZMV_FCHBALogicalPortGroup", "VRT:" + adapter->nodeWWN), _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
