#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_ProcessorLocation final : public LocationElement {
public:
    ZMV_ProcessorLocation(Publisher const& publisher, std::shared_ptr<Processor const> const& processor);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
};

} // namespace ZMV
