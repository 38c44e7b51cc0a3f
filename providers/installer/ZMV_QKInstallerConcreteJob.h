#pragma once

#include "Element.h"
#include "Installation.h"

#include <chrono>
#include <ctime>
#include <memory>

namespace ZMV {

// Publishes an installation as a job, which clients can query and cancel. The installation runs on its own thread. The
// job's state is updated every 10 seconds.
class ZMV_QKInstallerConcreteJob final : public IdentifiedElement {
public:
    // Starts the installation. If no thread can be created for it, the job ends immediately with an error.
    ZMV_QKInstallerConcreteJob(Publisher const& publisher, uint32_t jobNumber, InstallRequest request);
    ~ZMV_QKInstallerConcreteJob() override;

    void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;
    // Updates the job's state from the progress of the installation. Called every 10 seconds.
    void manageDynamic(Pass&) override;

    bool isActive() const { return _state == State::running; }
    bool isExpired() const; // true if the job ended more than 15 minutes ago

private:
    enum class State : uint16_t { running = 4, completed = 7, terminated = 8, killed = 9, exception = 10 };

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    ElementStatus getStatus() const;
    uint16_t getPercentComplete() const;

    // Delivers the lines of a file to a client that has called a CIM method. The lines are the value of the output
    // parameter. Lines of more than maxLineLength bytes are split. If the file is missing or can't be read, or if the
    // job is running or was cancelled, delivers a single empty line. The return value of the CIM method is 4 if the
    // file exists but can't be read, otherwise 0.
    void deliverFile(CmpiCpp::CmpiMethodResult& result, char const* parameterName, std::string const& path,
                     size_t maxLineLength) const;
    // Cancels the job if its package is still being downloaded. Returns the result of the CIM method: 4096 if the job
    // is being cancelled, 2 if the download is already complete, or 4097 if the job has ended. If the download has been
    // completed since the last pass, returns 4096, but doesn't cancel the job.
    uint32_t requestStateChange(uint16_t requestedState);
    // Stores and logs the final state, and unlocks the work folders for the next job.
    void finish(State state, Outcome const& outcome);

    InstallRequest _request;
    time_t const _startTime = std::time(nullptr); // the time that clients see; durations are measured from _startedAt
    std::chrono::seconds const _startedAt;        // a value of host::getMonotonicSeconds()
    std::chrono::seconds _finishedAt = {};        // a value of host::getMonotonicSeconds()
    State _state = State::running;
    State _stateAfterCancel = State::terminated;
    bool _isDownloaded = false; // if true, the job can no longer be cancelled
    Outcome _outcome;
    std::unique_ptr<Installation> _installation; // null unless the job is active
};

} // namespace ZMV
