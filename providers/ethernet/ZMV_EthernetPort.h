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

    // Records the status that the last call of EthernetMRA::updateAll() has found. Raises an alert if the status has
    // changed. The port must not be refreshed between these two calls. Otherwise a status could be recorded that
    // updateAll() has never found. If the port then returned to its earlier status, updateAll() would find no change,
    // and the wrong status would stay recorded.
    void manageDynamic(Pass& pass) override;

    // Returns the port's contribution to the status of the collection. This is the status that the last pass has found,
    // or "unknown" if the port no longer responds. But a port that was degraded or had failed before it stopped
    // responding keeps this status.
    operationalStatus getStatusForGroup() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Returns the status of the port. If the port has become degraded since the last pass, returns "error" instead. But
    // if no client and no pass has read the status before, always returns the actual status.
    operationalStatus determinePublishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true; // true until a client or a pass has read the status
};

} // namespace ZMV
