#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// The processor of an enclosure. It monitors the fans, the power supplies and the temperature of the enclosure, and its
// published status includes their status.
class ZMV_VZStorageEnclosureProcessor final : public NamedElement {
public:
    ZMV_VZStorageEnclosureProcessor(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : NamedElement(publisher, "ZMV_VZStorageEnclosureProcessor", enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
