#pragma once

#include "ExecutionUnit.h"

namespace ZMV {

class ZMV_HardwareThread final : public ExecutionUnit {
public:
    ZMV_HardwareThread(Publisher const& publisher, std::shared_ptr<Processor const> const& processor, unsigned int core,
                       unsigned int thread)
        : ExecutionUnit(publisher, "ZMV_HardwareThread", processor,
                        "Core:" + std::to_string(core) + " Thread:" + std::to_string(thread))
    {
    }
};

} // namespace ZMV
