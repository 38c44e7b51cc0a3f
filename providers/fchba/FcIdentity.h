#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The base class of the instances that describe the driver and the firmware images of an adapter.
class FcIdentity : public IdentifiedElement {
protected:
    struct Kind {
        char const* name;
        SoftwareKind softwareKind;
        char const* category;
    };

    FcIdentity(Publisher const& publisher, char const* className, std::shared_ptr<FcAdapter const> const& adapter,
               Kind const& kind)
        : IdentifiedElement(publisher, className, "VRT:" + adapter->getId()), _adapter(adapter), _kind(kind)
    {
    }

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;

private:
    Kind const _kind;
};

} // namespace ZMV
