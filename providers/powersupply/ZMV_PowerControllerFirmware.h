/*
 * Declares the element for the power controller firmware. Its identifier is a constant and doesn't
 * depend on the version, which is copied at construction and never changes afterwards.
 */
#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_PowerControllerFirmware final : public IdentifiedElement {
public:
    ZMV_PowerControllerFirmware(Publisher const& publisher, std::string const& version)
        : IdentifiedElement(publisher, "ZMV_PowerControllerFirmware", "VRT:ZMV_PowerControllerFirmware:0"),
          _version(version)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _version;
};

} // namespace ZMV
