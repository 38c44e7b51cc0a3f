#pragma once

#include "InstallRequest.h"
#include "Logger.h"
#include "Outcome.h"
#include "ZMVUtil.h"

#include <atomic>
#include <cstdio>
#include <thread>

namespace ZMV {

struct PackageTools;

// Installs one update on a separate thread: downloads, verifies and unpacks the package, then runs its flash plug-in.
// The destructor cancels the download. If the download is already complete, the destructor waits until the flash
// plug-in has finished.
class Installation {
public:
    enum class Phase { starting, downloading, installing, cancelled, ended };

    // Starts the thread and returns once it is running. Throws std::system_error if no thread can be created. The
    // request must outlive this object.
    Installation(Logger const& logger, InstallRequest const& request);

    Phase getPhase() const { return _phase; }
    Outcome const& getOutcome() const { return _outcome; } // valid once the phase is Phase::ended

    // Cancels the installation if the download is still running. Has no effect on the installation after the download.
    void cancelDownload();

private:
    void downloadAndInstall(std::stop_token const& stop);
    Outcome installPackage(PackageTools const& tools, std::FILE* package, std::string const& signature) const;

    Logger const _logger;
    CmpiCpp::CmpiBroker const _broker = ZMVUtil::broker();
    InstallRequest const& _request;
    std::atomic<Phase> _phase = Phase::starting;
    Outcome _outcome;
    std::jthread _thread; // must be the last member, since the thread uses the other members until it ends
};

} // namespace ZMV
