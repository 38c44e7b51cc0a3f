/*
 * Identifies the physical package of an enclosure by the enclosure's ID, and shares ownership of
 * the Enclosure from which addProperties() takes the details.
 */
#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// Describes an enclosure as a physical part.
class ZMV_VZStorageEnclosure final : public PhysicalElement {
public:
    ZMV_VZStorageEnclosure(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : PhysicalElement(publisher, "ZMV_VZStorageEnclosure", enclosure->makeId()), _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
