#pragma once

#include "AlertSender.h"
#include "NetworkPort.h"

namespace ZMV {

enum EthernetEvent : int {
    portFailed = 1,
    connectivityLost = 2,
    connectivityRestored = 3,
    portActivated = 20, // this and the next one are not in the catalogue
    portDeactivated = 21,
    inclusionChanged = 201,
};

// It asks the object manager for the server's addresses, which this plug-in publishes: whoever sends holds no lock that
// a request takes.
class ZMV_EthernetIndication final : public AlertSender {
public:
    explicit ZMV_EthernetIndication(Publisher const& by) : AlertSender(by, "ZMV_EthernetIndication", 10) {}

    // An alert about a port, complete but for the server's addresses.
    static Alert describe(int event, NetworkPort const& port, std::string const& path, Logger const& logger);
    void sendIndication(Alert alert, CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
