#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>
#include <vector>

namespace ZMV {

// All processors, with the worst of their statuses before their own.
class ZMV_ProcessorCollection final : public IdentifiedElement {
public:
    using Processors = std::vector<std::shared_ptr<Processor>>;

    ZMV_ProcessorCollection(Publisher const& publisher, Processors const& processors)
        : IdentifiedElement(publisher, "ZMV_ProcessorCollection", "VRT:ZMV_ProcessorCollection-1"),
          _processors(processors)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Processors const _processors;
};

} // namespace ZMV
