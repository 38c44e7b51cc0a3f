#pragma once

#include "Element.h"

namespace ZMV {

// Publishes the name and the version of this suite of providers.
class ZMV_ZMVSoftwareIdentity final : public IdentifiedElement {
public:
    ZMV_ZMVSoftwareIdentity(Publisher const& publisher, uint16_t targetOSType)
        : IdentifiedElement(publisher, "ZMV_ZMVSoftwareIdentity", "VRT:ZMV_ZMVSoftwareIdentity-1"),
          _targetOSType(targetOSType)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    uint16_t const _targetOSType;
};

} // namespace ZMV
