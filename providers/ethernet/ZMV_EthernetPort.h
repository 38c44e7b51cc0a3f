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

    // Raises an alert if the status of the port has changed since the last pass, unless a client has excluded the port.
    //
    // Call this function after EthernetMRA::updateAll(), and don't refresh the port in between. Otherwise, this
    // function may store a status that updateAll() has never seen. If the port then returns to its previous status,
    // updateAll() notices no change, so the next pass doesn't call this function, and the stored status stays wrong.
    void manageDynamic(Pass& pass) override;

    // Returns the status that the collection uses to calculate its own status. This is the last status that a pass has
    // read. If the port no longer responds, returns "unknown" instead, unless the last status was "degraded" or
    // "error".
    operationalStatus getStatusForGroup() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Returns the status of the port. If the port has become degraded since the last pass, returns "error" instead of
    // "degraded". No reason for this replacement is known. The first call is an exception: it returns the actual status
    // if manageDynamic() has not read the status before.
    operationalStatus updatePublishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true; // true until a client or manageDynamic() has read the status
};

} // namespace ZMV
