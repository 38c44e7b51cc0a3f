#pragma once

#include "Device.h"

namespace ZMV {

using Volume = Device<RilexLogicalDisk, &RilexState::volumes>;

} // namespace ZMV
