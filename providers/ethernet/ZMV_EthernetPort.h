#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "NetworkPort.h"
#include "Pass.h"

namespace ZMV {

// Publishes a port as a device, and raises alerts when its status changes.
class ZMV_EthernetPort final : public DeviceElement, public Includable {
public:
    ZMV_EthernetPort(Publisher const& publisher, std::shared_ptr<NetworkPort> const& port);

    // Raises an alert if the status of the port has changed since the last pass.
    //
    // Call this function after EthernetMRA::updateAll(), and don't refresh the port in between. updateAll() only
    // notices changes between its own calls. If this function stored a status that the port had only between two of
    // these calls, the next passes would not correct it.
    void manageDynamic(Pass& pass) override;

    // Returns the port's status for the status of the collection. This is the status that the last pass has found.
    // If the port has stopped responding, the status is "unknown", but a degraded or failed port keeps its status.
    operationalStatus getStatusForGroup() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Returns the status of the port. If the port has become degraded since the last pass, returns "error" instead of
    // "degraded". The first call returns the actual status if no pass has read it before.
    operationalStatus updatePublishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true; // true until a client or a pass has read the status
};

} // namespace ZMV
