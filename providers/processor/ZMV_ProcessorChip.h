#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

// Publishes a processor as a physical part, with its manufacturer and model. ZMV_Processor publishes the same processor
// as a logical device.
class ZMV_ProcessorChip final : public PhysicalElement {
public:
    ZMV_ProcessorChip(Publisher const& publisher, std::shared_ptr<Processor const> const& processor);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
};

} // namespace ZMV
