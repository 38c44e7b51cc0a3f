#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"

namespace ZMV {

// The server as a box.
class ZMV_ComputerSystemChassis final : public Element {
public:
    ZMV_ComputerSystemChassis(Logger const& logger, std::string const& nameSpace,
                              ComputerSystemMRADataObject const& data)
        : Element(logger, nameSpace, chassisClass), _data(data)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    std::vector<char const*> leadingKeys() override { return {}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    ComputerSystemMRADataObject const _data;
};

} // namespace ZMV
