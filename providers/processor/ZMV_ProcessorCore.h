#pragma once

#include "ExecutionUnit.h"

namespace ZMV {

class ZMV_ProcessorCore final : public ExecutionUnit {
public:
    ZMV_ProcessorCore(Publisher const& publisher, std::shared_ptr<Processor const> const& processor, unsigned int core)
        : ExecutionUnit(publisher, "ZMV_ProcessorCore", processor, "Core:" + std::to_string(core))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        ExecutionUnit::addProperties(instance);
        instance.addProperty("CoreEnabledState", uint16_t{2});
        _processor->addCharacteristics(instance);
        addIfKnown(instance, "Bootstrap", _processor->data, &CPUMRADataObject::getBootstrap);
    }
};

} // namespace ZMV
