#pragma once

#include "Element.h"
#include "Enclosure.h"

#include <memory>

namespace ZMV {

// Publishes the status of the enclosure, which is included in the status of the server.
class ZMV_BladeEnclosureCollection final : public IdentifiedElement {
public:
    ZMV_BladeEnclosureCollection(Publisher const& publisher, std::shared_ptr<Enclosure const> const& enclosure)
        : IdentifiedElement(publisher, "ZMV_BladeEnclosureCollection", "VRT:ZMV_BladeEnclosureCollection:1"),
          _enclosure(enclosure)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
