#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"

namespace ZMV {

// What runs on the server.
class ZMV_OperatingSystem final : public Element {
public:
    ZMV_OperatingSystem(Logger const& logger, std::string const& nameSpace, ComputerSystemMRADataObject const& data)
        : Element(logger, nameSpace, "ZMV_OperatingSystem"), _data(data)
    {
    }

    uint16_t osType() const;

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    std::vector<char const*> leadingKeys() override { return {"CSName", "CreationClassName"}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    ComputerSystemMRADataObject const _data;
};

} // namespace ZMV
