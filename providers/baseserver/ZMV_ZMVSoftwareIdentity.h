#pragma once

#include "Element.h"

namespace ZMV {

// This suite of providers.
class ZMV_ZMVSoftwareIdentity final : public Element {
public:
    ZMV_ZMVSoftwareIdentity(Logger const& logger, std::string const& nameSpace, uint16_t targetOSType)
        : Element(logger, nameSpace, "ZMV_ZMVSoftwareIdentity"), _targetOSType(targetOSType)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    uint16_t const _targetOSType;
};

} // namespace ZMV
