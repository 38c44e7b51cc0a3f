#pragma once

#include <string>

namespace ZMV {

// The result of an installation or of one of its steps.
struct Outcome {
    int code = 0; // 0: success
    std::string text = "OK";
};

// Error codes of the installer. Flash plug-ins return codes from 1 to 7, so 5 and 7 may also come from a plug-in.
constexpr int cancelledByUser = 5;
constexpr int installationFailed = 7;
constexpr int downloadFailed = 500;

} // namespace ZMV
