// What SAS devices answer, in the public formats of SCSI, of its enclosure services (SES) and of SMP.
#pragma once

#include "Machine.h"

#include <cstdint>
#include <span>

namespace machine {

enum class ScsiType : uint8_t { disk = 0x00, tape = 0x01, enclosure = 0x0D };

// From the facts below a device of "sas". Empty: the device refuses the command.
std::string answerScsi(ScsiType type, Json const& device, std::span<uint8_t const> command);

// The expander of an enclosure tells its manufacturer.
std::string answerSmp(Json const& enclosure, std::span<uint8_t const> request);

} // namespace machine
