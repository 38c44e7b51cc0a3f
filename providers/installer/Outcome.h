#pragma once

#include <string>

namespace ZMV {

// How an installation, or a step of it, has ended: a code of 0 is success.
struct Outcome {
    int code = 0;
    std::string text = "OK";
};

} // namespace ZMV
