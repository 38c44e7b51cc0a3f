#pragma once

#include "Device.h"

namespace ZMV {

enum class Connector : uint16_t { unknown, internal, external };

class Enclosure : public Device<RilexEnclosure, &RilexState::enclosures> {
public:
    using Device::Device;

    // "1-0": the controller's number and the box.
    std::string id() const
    {
        return std::to_string(controller.index) + '-' + std::to_string(first.getEnclosureBoxNumber());
    }
};

// "Port: 1I Box: 1"
std::string placeOf(RilexEnclosure const& enclosure);
// Of the controller, by the names of the ports: "1I", "2E".
Connector connectorOf(RilexEnclosure const& enclosure);

} // namespace ZMV
