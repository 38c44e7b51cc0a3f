#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

// The base class of processor cores and hardware threads.
class ExecutionUnit : public IdentifiedElement {
public:
    // `position` identifies the core or thread within its processor, for example "Core:4" or "Core:4 Thread:2".
    ExecutionUnit(Publisher const& publisher, char const* className, std::shared_ptr<Processor const> const& processor,
                  std::string const& position);

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;

private:
    std::string const _name; // for example "Processor:1 Core:4"
};

} // namespace ZMV
