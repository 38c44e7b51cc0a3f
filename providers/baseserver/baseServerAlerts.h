#pragma once

#include "Alert.h"

#include <string>
#include <vector>

namespace ZMV {

enum BaseServerEvent : int {
    providersStarted = 1,
    providersStopped = 2,
    flagFileTest = 101,
    automaticRecovery = 200,
    thermalShutdown = 201,
    postErrors = 202,
    fanFailureShutdown = 203,
    voltageRegulatorShutdown = 204,
};

// What the power-on self test found at the last start: a text for each code.
struct PostErrors {
    std::vector<unsigned char> codes;
    std::vector<std::string> messages;
};

// The errors go with the alert about them only.
Alert baseServerAlert(int event, PostErrors const& errors = {});

} // namespace ZMV
