#pragma once

#include "CmpiValues.h"
#include "Logger.h"
#include "workFiles.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

// The arguments of an "InstallFromURI" call and the files of the job that it starts.
struct InstallRequest {
    std::string url;
    JobFiles files;
    File lock;                                     // keeps the work folders locked while the job is active
    std::vector<std::string> pluginArguments = {}; // the install options, as arguments for the flash plug-in
    int32_t expectedSeconds = 0;                   // expected duration of the job; unknown if it is 0 or negative
};

// Reads the arguments of "InstallFromURI" and prepares the work folders for the job. Returns std::nullopt if the
// folders can't be locked, usually because an earlier update is still running. Throws CmpiStatus for the first invalid
// argument, or if a work folder can't be created or isn't protected from other users.
std::optional<InstallRequest> prepareInstallRequest(Logger const& logger, CmpiCpp::CmpiArgs const& in,
                                                    uint32_t jobNumber);

} // namespace ZMV
