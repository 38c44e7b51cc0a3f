#pragma once

#include "Element.h"

namespace ZMV {

// Publishes the bay of the enclosure in which the server is installed.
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
