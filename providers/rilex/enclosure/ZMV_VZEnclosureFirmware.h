/*
 * Identifies an enclosure's firmware by a fixed prefix followed by the enclosure's ID, and keeps
 * the Enclosure alive as the source from which addProperties() reads.
 */
#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// The firmware of an enclosure's processor.
class ZMV_VZEnclosureFirmware final : public IdentifiedElement {
public:
    ZMV_VZEnclosureFirmware(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : IdentifiedElement(publisher, "ZMV_VZEnclosureFirmware", "VRT:ZMV_VZEnclosureFirmware-" + enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
