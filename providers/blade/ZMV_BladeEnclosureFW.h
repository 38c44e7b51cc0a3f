#pragma once

#include "Element.h"
#include "Enclosure.h"

#include <memory>

namespace ZMV {

// Publishes the firmware version of the Frame Warden (FWD), the management module of the enclosure.
class ZMV_BladeEnclosureFW final : public IdentifiedElement {
public:
    ZMV_BladeEnclosureFW(Publisher const& publisher, std::shared_ptr<Enclosure const> const& enclosure)
        : IdentifiedElement(publisher, "ZMV_BladeEnclosureFW", "VRT:ZMV_BladeEnclosureFW:1"), _enclosure(enclosure)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
