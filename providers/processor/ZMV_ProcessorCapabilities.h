#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_ProcessorCapabilities final : public IdentifiedElement {
public:
    ZMV_ProcessorCapabilities(Publisher const& publisher, std::shared_ptr<Processor const> const& processor)
        : IdentifiedElement(publisher, "ZMV_ProcessorCapabilities",
                            makeNumberedId("ZMV_ProcessorCapabilities", processor->number)),
          _processor(processor)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
};

} // namespace ZMV
