#pragma once

#include "Element.h"
#include "ServerData.h"

namespace ZMV {

// Publishes the chassis of the server, with its serial number and other data that identify the server.
class ZMV_ComputerSystemChassis final : public PhysicalElement {
public:
    ZMV_ComputerSystemChassis(Publisher const& publisher, ServerData serverData)
        : PhysicalElement(publisher, chassisClass, "1"), _serverData(std::move(serverData))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ServerData const _serverData;
};

} // namespace ZMV
