// The responses of simulated SAS devices, in the public formats of SCSI, SCSI enclosure services (SES) and the serial
// management protocol (SMP).
#pragma once

#include "Machine.h"

#include <cstdint>
#include <span>

namespace machine {

enum class ScsiType : uint8_t { disk = 0x00, tape = 0x01, enclosure = 0x0D };

// Returns the response of a device to a SCSI command, or an empty text if the device rejects the command. `device` is
// the description of the device in the section "sas" of the simulated server.
std::string makeScsiResponse(ScsiType type, Json const& device, std::span<uint8_t const> command);

// Returns the response of an enclosure's expander to an SMP request. The expander only responds to the request for its
// manufacturer and model. For other requests, returns an empty text.
std::string makeSmpResponse(Json const& enclosure, std::span<uint8_t const> request);

} // namespace machine
