#pragma once

#include "InstallRequest.h"
#include "Logger.h"
#include "Outcome.h"

#include <atomic>
#include <cstdio>
#include <thread>

namespace ZMV {

struct PackageTools;

// One run of an update on a thread of its own: its package is downloaded, verified and unpacked, and its flash plug-in
// does the rest. Who destroys the object gives up a download, but waits for a plug-in that runs.
class Installation {
public:
    enum class Phase { starting, downloading, installing, cancelled, ended };

    // Returns when the thread runs. Throws std::system_error when there can't be one. The request must outlive the
    // object.
    Installation(Logger const& logger, CmpiCpp::CmpiContext const& context, InstallRequest const& request);

    Phase phase() const { return _phase; }
    Outcome const& outcome() const { return _outcome; } // once it has ended

    // Has no effect after the download.
    void stop();

private:
    void run(std::stop_token const& stop);
    Outcome install(PackageTools const& tools, std::FILE* package, std::string const& signature) const;

    Logger const _logger;
    InstallRequest const& _request;
    std::atomic<Phase> _phase = Phase::starting;
    Outcome _outcome;
    std::jthread _thread; // uses all of the above
};

} // namespace ZMV
