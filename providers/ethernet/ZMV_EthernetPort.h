#pragma once

#include "AlertSender.h"
#include "Element.h"
#include "InclusionFilter.h"
#include "NetworkPort.h"

#include <ctime>

namespace ZMV {

// The port as a device. The provider's passes tell it when to look for a change.
class ZMV_EthernetPort final : public DeviceElement, public Includable {
public:
    ZMV_EthernetPort(Publisher const& by, std::shared_ptr<NetworkPort> const& port);

    // Right after an update of the library, which must not have read the port again: when its status is another one
    // than that recorded last, the new one and the alerts that follow.
    struct StatusChange {
        operationalStatus now;
        std::vector<Alert> alerts;
    };
    std::optional<StatusChange> findChange();
    void record(operationalStatus status);

    operationalStatus recordedStatus() const { return _status; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatus(CmpiCpp::CmpiInstance& instance) const;
    operationalStatus publishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    operationalStatus _status;
    time_t _timeOfLastStateChange = 0;
    mutable bool _firstReport = true;
};

} // namespace ZMV
