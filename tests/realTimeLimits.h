// Makes the time limits for slow hardware apply as on a real server. A test program that includes this file must be
// linked with the library ZMVHost, because the function replaces the one in this library.
#pragma once

#include <hostTime.h>

std::chrono::seconds host::getHardwareTimeLimit(std::chrono::seconds limit)
{
    return limit;
}
