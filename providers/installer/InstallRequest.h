#pragma once

#include "CmpiValues.h"
#include "Logger.h"
#include "workFiles.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

// What a client asks for with "InstallFromURI".
struct InstallRequest {
    std::string address;
    JobFiles files;
    File lock;                             // on the work folders, while the job is active
    std::vector<std::string> options = {}; // as arguments of the flash plug-in
    int32_t expectedSeconds = 0;           // 0: unknown
};

// Reads the method's arguments and makes ready what the job of that number will work with. Of several faults the first
// one refuses the request. Nothing while an earlier update is still at work.
std::optional<InstallRequest> readInstallRequest(Logger const& logger, CmpiCpp::CmpiArgs const& in, uint32_t number);

} // namespace ZMV
