#pragma once

#include "Element.h"
#include "ServerData.h"

namespace ZMV {

// Publishes the name, the version and the start time of the operating system that is running on the server.
class ZMV_OperatingSystem final : public Element {
public:
    ZMV_OperatingSystem(Publisher const& publisher, ServerData serverData)
        : Element(publisher, "ZMV_OperatingSystem"), _serverData(std::move(serverData))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ServerData const _serverData;
};

} // namespace ZMV
