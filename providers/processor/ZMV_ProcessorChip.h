#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

// The processor as a part that can be handled.
class ZMV_ProcessorChip final : public PhysicalElement {
public:
    ZMV_ProcessorChip(Publisher const& publisher, std::shared_ptr<Processor const> const& processor);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
};

} // namespace ZMV
