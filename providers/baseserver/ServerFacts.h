#pragma once

#include "ComputerSystemMRA.h"
#include "Properties.h"

#include <memory>
#include <optional>

namespace ZMV {

// What all instances tell of the server. It is gathered again as long as something could not be read.
using ServerFacts = std::shared_ptr<ComputerSystemMRADataObject>;

} // namespace ZMV
