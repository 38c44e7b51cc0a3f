#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

// What executes instructions within a processor.
class ExecutionUnit : public IdentifiedElement {
public:
    // The place within the processor: "Core:4", "Core:4 Thread:2".
    ExecutionUnit(Publisher const& publisher, char const* className, std::shared_ptr<Processor const> const& processor,
                  std::string const& place);

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;

private:
    std::string const _place;
};

} // namespace ZMV
