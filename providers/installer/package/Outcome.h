#pragma once

#include <string>

namespace ZMV {

// The result of an installation or of one of its steps.
struct Outcome {
    int code = 0; // 0: success
    std::string text = "OK";
};

// Error codes of the installer. The error codes of a flash plug-in are reported as numbers from 1 to 7, so the codes 5
// and 7 can also come from a plug-in.
constexpr int cancelledByUser = 5;
constexpr int installationFailed = 7;
constexpr int downloadFailed = 500;

} // namespace ZMV
