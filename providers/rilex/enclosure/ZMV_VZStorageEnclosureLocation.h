#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// Describes to which ports of the controller an enclosure is connected.
class ZMV_VZStorageEnclosureLocation final : public LocationElement {
public:
    ZMV_VZStorageEnclosureLocation(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : LocationElement(publisher, "ZMV_VZStorageEnclosureLocation", "ZMV_VZStorageEnclosureLocation",
                          enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
