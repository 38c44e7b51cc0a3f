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
    // Call EthernetMRA::updateAll() first, and don't refresh the port between the two calls. Otherwise, this function
    // could store a status that updateAll() has not seen. If the port then returned to its earlier status, updateAll()
    // would find no change, and the wrong status would stay stored.
    void manageDynamic(Pass& pass) override;

    // Returns the status with which the port contributes to the status of the collection. This is the status that the
    // last pass has found. If the port has stopped responding, returns "unknown", unless the port was already degraded
    // or had already failed.
    operationalStatus getStatusForGroup() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Returns the status of the port. If the port has become degraded since the last pass, returns "error" instead of
    // "degraded". The first call returns the actual status if no pass has read it before.
    operationalStatus determinePublishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true; // true until a client or a pass has read the status
};

} // namespace ZMV
