#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"

namespace ZMV {

// The server as a box.
class ZMV_ComputerSystemChassis final : public PhysicalElement {
public:
    ZMV_ComputerSystemChassis(Logger const& logger, std::string const& nameSpace,
                              ComputerSystemMRADataObject const& data)
        : PhysicalElement(logger, nameSpace, chassisClass), _data(data)
    {
    }

private:
    std::string tag() override { return "1"; }
    std::vector<char const*> leadingKeys() override { return {}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    ComputerSystemMRADataObject const _data;
};

} // namespace ZMV
