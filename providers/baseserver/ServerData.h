#pragma once

#include "ComputerSystemMRA.h"
#include "Properties.h"

#include <memory>
#include <optional>

namespace ZMV {

// The data of the server. All instances that describe the server share one record. The provider fills this record again
// until the data is complete.
using ServerData = std::shared_ptr<ComputerSystemMRADataObject>;

} // namespace ZMV
