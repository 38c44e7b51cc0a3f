#pragma once

#include "ComputerSystemMRA.h"
#include "Properties.h"

#include <memory>
#include <optional>

namespace ZMV {

// The data of the server, which all instances of this provider share. It is read again until it's complete.
using ServerData = std::shared_ptr<ComputerSystemMRADataObject>;

} // namespace ZMV
