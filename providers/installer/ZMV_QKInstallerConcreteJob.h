#pragma once

#include "Element.h"
#include "Installation.h"

#include <chrono>
#include <ctime>
#include <memory>

namespace ZMV {

// An installation as clients see it. What becomes of it they learn with the provider's next pass.
class ZMV_QKInstallerConcreteJob final : public IdentifiedElement {
public:
    // Begins at once.
    ZMV_QKInstallerConcreteJob(Publisher const& by, uint32_t number, InstallRequest request,
                               CmpiCpp::CmpiContext const& context);
    ~ZMV_QKInstallerConcreteJob() override;

    void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;
    void manageDynamic(Pass&) override;

    bool isActive() const { return _state == State::running; }
    bool isExpired() const;

private:
    enum class State : uint16_t { running = 4, completed = 7, terminated = 8, killed = 9, exception = 10 };

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    ElementStatus status() const;
    uint16_t percentComplete() const;

    void deliverFile(CmpiCpp::CmpiMethodResult& result, char const* name, std::string const& path,
                     size_t longest) const;
    uint32_t changeState(uint16_t requested);
    void end(State state, Outcome const& outcome);

    InstallRequest _request;
    time_t const _startTime = std::time(nullptr);
    std::chrono::seconds const _begin;
    std::chrono::seconds _end = {};
    State _state = State::running;
    State _stateWhenStopped = State::terminated;
    bool _downloaded = false;
    Outcome _outcome;
    std::unique_ptr<Installation> _installation; // while the job is active
};

} // namespace ZMV
