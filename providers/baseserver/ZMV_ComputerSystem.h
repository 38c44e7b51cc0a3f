#pragma once

#include "BackgroundTask.h"
#include "Element.h"
#include "ServerData.h"

namespace ZMV {

// Publishes the CIM instance that represents the server itself. Associations connect this instance with the parts of
// the server, which the other providers publish.
class ZMV_ComputerSystem final : public Element {
public:
    ZMV_ComputerSystem(Publisher const& publisher, ServerData serverData)
        : Element(publisher, computerSystemClass),
          _serverData(std::move(serverData)),
          _computerSystemMRA(computerSystemMRAFactory(_logger))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addIdentifyingProperties(CmpiCpp::CmpiInstance& instance) const;
    // Returns the value of the property "LocationIndicator", or std::nullopt if it is unknown. The value is the state
    // of the LED that helps to find the server in a rack. If the server has no such LED, the identification sensor of
    // the chassis is used instead. If there are several such sensors, the last one is used.
    std::optional<uint16_t> readLocationIndicator() const;

    ServerData const _serverData;
    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    mutable BackgroundTask<uint16_t> _locationIndicatorReader;
};

} // namespace ZMV
