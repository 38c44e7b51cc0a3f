#pragma once

#include "Element.h"

namespace ZMV {

// Publishes in which bay of the enclosure the server is installed.
class ZMV_BladeCSLocation final : public LocationElement {
public:
    ZMV_BladeCSLocation(Publisher const& publisher, std::string const& bay)
        : LocationElement(publisher, "ZMV_BladeCSLocation", "VRT:ZMV_BladeCSLocation:" + bay, bay)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
