#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// The part of an enclosure that holds the drives.
class ZMV_VZDriveCage final : public PhysicalElement {
public:
    ZMV_VZDriveCage(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : PhysicalElement(publisher, "ZMV_VZDriveCage", "ZMV_VZDriveCage-" + enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
