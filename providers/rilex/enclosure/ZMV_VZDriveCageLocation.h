/*
 * Publishes the location of an enclosure's drive cage under the enclosure's own ID, and shares
 * ownership of the Enclosure so that addProperties() can read it while this element exists.
 */
#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

class ZMV_VZDriveCageLocation final : public LocationElement {
public:
    // The base class is initialized before the members, so makeId() runs before the pointer is
    // moved into _enclosure.
    ZMV_VZDriveCageLocation(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : LocationElement(publisher, "ZMV_VZDriveCageLocation", "ZMV_VZDriveCageLocation", enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
