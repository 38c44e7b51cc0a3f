#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents an adapter as a product of its manufacturer.
class ZMV_FCHBAProduct final : public Element {
public:
    ZMV_FCHBAProduct(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : Element(publisher, "ZMV_FCHBAProduct"), _adapter(adapter)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
