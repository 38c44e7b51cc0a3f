#pragma once

#include "Alert.h"

#include <string>
#include <vector>

namespace ZMV {

enum BaseServerEvent : int {
    providersStarted = 1,
    providersStopped = 2,
    heartbeat = 100,
    flagFileTest = 101, // a test alert, which root can request by creating the file /tmp/ZMV.test
    automaticRecovery = 200,
    thermalShutdown = 201,
    postErrors = 202,
    fanFailureShutdown = 203,
    voltageRegulatorShutdown = 204,
};

// The errors that the power-on self-test (POST) has found when the server was started. messages[i] describes the error
// with the code codes[i].
struct PostErrors {
    std::vector<unsigned char> codes;
    std::vector<std::string> messages;
};

// Makes the alert for a BaseServerEvent or for one of the test events 101 to 103, which clients can request. `errors`
// is only used for the event `postErrors`.
Alert makeBaseServerAlert(int event, PostErrors const& errors = {});

} // namespace ZMV
