#pragma once

#include "BackgroundTask.h"
#include "Element.h"
#include "ServerData.h"

namespace ZMV {

// Publishes the server as a whole. The parts that other providers publish belong to this instance.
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
    void addIdentity(CmpiCpp::CmpiInstance& instance) const;
    // Returns the state of the server's identification LED as a value of the property "LocationIndicator". If the
    // server has no such LED, returns the state of the last identification sensor of the chassis. Returns std::nullopt
    // if the state is unknown.
    std::optional<uint16_t> readLocationIndicator() const;

    ServerData const _serverData;
    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    mutable BackgroundTask<uint16_t> _locationIndicatorReader;
};

} // namespace ZMV
