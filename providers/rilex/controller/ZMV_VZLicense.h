#pragma once

#include "elements.h"

namespace ZMV {

// The license for a feature of a controller. The data is never updated after the license has been published.
class ZMV_VZLicense final : public IdentifiedElement {
public:
    ZMV_VZLicense(Publisher const& publisher, Controller const& controller, int number, RilexLicense const& license)
        : IdentifiedElement(publisher, "ZMV_VZLicense",
                            "VRT:ZMV_VZArrayController-" + std::to_string(controller.index) + ",ZMV_VZLicense-" +
                                std::to_string(number)),
          _license(license)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    RilexLicense const _license;
};

} // namespace ZMV
