#pragma once

#include "Element.h"
#include "Enclosure.h"

namespace ZMV {

// The bay that the server sits in.
class ZMV_BladeCSLocation final : public Element {
public:
    ZMV_BladeCSLocation(Publisher const& by, Enclosure const& enclosure)
        : Element(by, "ZMV_BladeCSLocation"), _bay(enclosure.text(&BladeMRADataObject::getBladeBay))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _bay;
};

} // namespace ZMV
