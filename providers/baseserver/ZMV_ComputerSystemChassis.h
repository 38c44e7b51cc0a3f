#pragma once

#include "Element.h"
#include "ServerFacts.h"

namespace ZMV {

// The server as a box.
class ZMV_ComputerSystemChassis final : public PhysicalElement {
public:
    ZMV_ComputerSystemChassis(Publisher const& publisher, ServerFacts facts)
        : PhysicalElement(publisher, chassisClass, "1"), _facts(std::move(facts))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ServerFacts const _facts;
};

} // namespace ZMV
