#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_Processor final : public DeviceElement {
public:
    ZMV_Processor(Publisher const& publisher, std::shared_ptr<Processor const> const& processor)
        : DeviceElement(publisher, "ZMV_Processor", processor->name()), _processor(processor)
    {
    }

    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
    operationalStatus _reported = operationalStatus::ok; // what the last alert told
};

} // namespace ZMV
