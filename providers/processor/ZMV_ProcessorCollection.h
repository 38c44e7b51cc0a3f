#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>
#include <vector>

namespace ZMV {

// Publishes the group of all processors. The first value of "GroupOperationalStatus" is the worst status of all
// processors. The status of each processor follows.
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
