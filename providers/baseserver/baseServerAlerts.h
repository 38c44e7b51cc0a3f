#pragma once

#include "Alert.h"

#include <string>
#include <vector>

namespace ZMV {

enum BaseServerEvent : int {
    providersStarted = 1,
    providersStopped = 2,
    heartbeat = 100,
    flagFileTest = 101, // also sent once when root creates the file /tmp/ZMV.test
    automaticRecovery = 200,
    thermalShutdown = 201,
    postErrors = 202,
    fanFailureShutdown = 203,
    voltageRegulatorShutdown = 204,
};

// The errors that the power-on self-test (POST) has found during the last start. Each code has a message at the same
// index.
struct PostErrors {
    std::vector<unsigned char> codes;
    std::vector<std::string> messages;
};

// Makes the alert for a BaseServerEvent, or for one of the test events 101 to 103, which clients can request. The
// errors are only used if the event is `postErrors`.
Alert makeBaseServerAlert(int event, PostErrors const& errors = {});

} // namespace ZMV
