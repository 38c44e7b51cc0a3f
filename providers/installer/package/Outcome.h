#pragma once

#include <string>

namespace ZMV {

// How an installation, or a step of it, has ended.
struct Outcome {
    int code = 0; // success; from 1 to 7 the flash plug-in's own
    std::string text = "OK";
};

constexpr int cancelledByUser = 5;
constexpr int installationFailed = 7;
constexpr int downloadFailed = 500;

} // namespace ZMV
