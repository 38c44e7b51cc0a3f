#pragma once

#include "Device.h"

namespace ZMV {

enum class ConnectorType : uint16_t { unknown, internal, external };

class Enclosure : public Device<RilexEnclosure, &RilexState::enclosures> {
public:
    using Device::Device;

    // Returns the numbers of the controller and of the enclosure, for example "1-0".
    std::string makeId() const
    {
        return std::to_string(controller.index) + '-' + std::to_string(initialRecord.getEnclosureBoxNumber());
    }
};

// Returns, for example, "Port: 1I Box: 1".
std::string describeLocation(RilexEnclosure const& enclosure);
// Returns whether the enclosure is connected to internal or external ports of the controller. The names of internal
// ports end with "I", such as "1I". The names of external ports end with "E" or "X".
ConnectorType getConnectorType(RilexEnclosure const& enclosure);

} // namespace ZMV
