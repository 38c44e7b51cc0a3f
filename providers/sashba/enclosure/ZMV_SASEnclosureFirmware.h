#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASEnclosureFirmware final : public Element {
public:
    ZMV_SASEnclosureFirmware(Publisher const& publisher, SasBoxRecord const& box)
        : Element(publisher, "ZMV_SASEnclosureFirmware"), _box(box)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
