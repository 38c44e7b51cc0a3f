#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_QKInstallationServiceCapabilities final : public IdentifiedElement {
public:
    explicit ZMV_QKInstallationServiceCapabilities(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_QKInstallationServiceCapabilities", "VRT:1")
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
