#pragma once

#include "Logger.h"
#include "PolledValue.h"
#include "RilexControllerData.h"
#include "RilexEnclosure.h"
#include "RilexLicense.h"
#include "RilexLogicalDisk.h"

#include <chrono>
#include <map>
#include <memory>
#include <mutex>

// All that a controller has told until one moment. It never changes: the next refresh makes a new one.
struct RilexState {
    PolledValue<RilexControllerData> data;
    PolledValue<std::vector<RilexPhysicalDisk>> drives;
    PolledValue<std::vector<RilexLogicalDisk>> volumes;
    PolledValue<std::vector<RilexEnclosure>> enclosures;
    PolledValue<std::vector<RilexLicense>> licenses;
};

// The devices of one kind as they were last told; none before the first answer.
template <class Record>
std::vector<Record> const& lastOf(PolledValue<std::vector<Record>> const& devices)
{
    static std::vector<Record> const none;
    return devices.lastKnown() ? *devices.lastKnown() : none;
}

// The same if they are told for the first time.
template <class Record>
std::vector<Record> firstOf(PolledValue<std::vector<Record>> const& before, PolledValue<std::vector<Record>> const& now)
{
    return before.lastKnown() ? std::vector<Record>() : lastOf(now);
}

// A controller that the server was found to have. Every operation may be called from any thread.
class RilexController {
public:
    // Which controller told each first. Others that tell it count as ones that tell none.
    using SerialNumbers = std::map<std::string, pcidev_t>;

    RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address,
                    SerialNumbers& serialNumbers);

    // The newest state; never null.
    std::shared_ptr<RilexState const> current() const;

    // While the controller can't be asked, its states are unknown.
    RilexControllerData getVZData() const;
    std::vector<RilexPhysicalDisk> getAllPhysicalDisks() const { return lastOf(current()->drives); }
    std::vector<RilexLogicalDisk> getAllLogicalDisks() const { return lastOf(current()->volumes); }
    std::vector<RilexEnclosure> getAllEnclosures() const { return lastOf(current()->enclosures); }
    std::vector<RilexLicense> getAllLicenseKey() const { return lastOf(current()->licenses); }
    bool getSupportsTallowCarrierAuthentication() const { return _board.authenticatesCarriers; }

    // These drives blink, for so many tenths of a second, and the controller's others stop. 0, or -1 when it refuses.
    int identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration);
    int identifyAllPhysicalDisks(unsigned duration) { return identifyPhysicalDisks(getAllPhysicalDisks(), duration); }

    // For the adapter, from one thread.
    void refresh();
    bool needsRefresh() const; // something couldn't be read
    pcidev_t const& address() const { return _address; }

private:
    void publish(RilexState state);
    std::optional<RilexControllerData> toData(std::optional<host::RaidController> const& record);

    Logger const _logger;
    RilexBoard const& _board;
    pcidev_t const _address;
    SerialNumbers& _serialNumbers;
    // Events come in bursts, while the controller may be too busy to answer: all that fails again by then is one
    // failure.
    std::chrono::seconds _sameFailureUntil = {};
    mutable std::mutex _mutex;
    std::shared_ptr<RilexState const> _state = std::make_shared<RilexState const>();
    std::mutex _blinking;
};
