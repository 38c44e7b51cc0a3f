#pragma once

#include "ComputerSystemMRA.h"
#include "Properties.h"

#include <memory>
#include <optional>

namespace ZMV {

// The record with the data of the server. All CIM instances that describe the server share this record. If some of the
// data can't be read, the provider tries again until the record is complete.
using ServerData = std::shared_ptr<ComputerSystemMRADataObject>;

} // namespace ZMV
