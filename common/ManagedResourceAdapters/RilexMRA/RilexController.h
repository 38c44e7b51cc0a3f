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

// Everything that has been read from a RAID controller. A state never changes: each refresh creates a new one.
struct RilexState {
    PolledValue<RilexControllerData> data;
    PolledValue<std::vector<RilexPhysicalDisk>> drives;
    PolledValue<std::vector<RilexLogicalDisk>> volumes;
    PolledValue<std::vector<RilexEnclosure>> enclosures;
    PolledValue<std::vector<RilexLicense>> licenses;
};

// Returns the devices of one kind that a controller has reported last, or an empty list if there has been no report
// yet.
template <class Record>
std::vector<Record> const& getLastKnownRecords(PolledValue<std::vector<Record>> const& devices)
{
    static std::vector<Record> const none;
    return devices.lastKnown() ? *devices.lastKnown() : none;
}

// Returns the current list of devices if it is the first one that the controller has reported. Otherwise, returns an
// empty list.
template <class Record>
std::vector<Record> getFirstReportedRecords(PolledValue<std::vector<Record>> const& previous,
                                            PolledValue<std::vector<Record>> const& current)
{
    return previous.lastKnown() ? std::vector<Record>() : getLastKnownRecords(current);
}

// A RAID controller of the server. All functions except refresh() are thread-safe.
class RilexController {
public:
    // Maps each serial number to the first controller that has reported it. Another controller that reports the same
    // number is treated as if it had none.
    using SerialNumberOwners = std::map<std::string, pcidev_t>;

    RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address,
                    SerialNumberOwners& serialNumberOwners);

    // Returns the newest state. Never returns null.
    std::shared_ptr<RilexState const> current() const;

    // Returns the data that the controller has reported last. If the last two attempts to read the data have failed, or
    // if no attempt has succeeded, the status of the controller, its cache and its battery is unknown.
    RilexControllerData getVZData() const;
    std::vector<RilexPhysicalDisk> getAllPhysicalDisks() const { return getLastKnownRecords(current()->drives); }
    std::vector<RilexLogicalDisk> getAllLogicalDisks() const { return getLastKnownRecords(current()->volumes); }
    std::vector<RilexEnclosure> getAllEnclosures() const { return getLastKnownRecords(current()->enclosures); }
    std::vector<RilexLicense> getAllLicenseKey() const { return getLastKnownRecords(current()->licenses); }
    bool getSupportsTallowCarrierAuthentication() const { return _board.canAuthenticateCarriers; }

    // Makes these drives blink, so that an administrator can find them. The controller's other drives stop blinking.
    // The duration is in tenths of a second. Returns 0, or -1 if the controller can't make the drives blink.
    int identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration);
    int identifyAllPhysicalDisks(unsigned duration) { return identifyPhysicalDisks(getAllPhysicalDisks(), duration); }

    // Reads everything from the controller. Only the adapter may call this, and only from one thread at a time.
    void refresh();
    // Returns whether something couldn't be read by the last call of refresh().
    bool needsRefresh() const;
    pcidev_t const& getAddress() const { return _address; }

private:
    void setState(RilexState state);
    std::optional<RilexControllerData> makeData(std::optional<host::RaidController> const& record);

    Logger const _logger;
    RilexBoard const& _board;
    pcidev_t const _address;
    SerialNumberOwners& _serialNumberOwners;
    // Controllers often send several events at once, and may be too busy to respond to the requests that follow. If a
    // value can't be read, further failures to read this value are therefore ignored until this time. Otherwise, the
    // second failure would make the value unknown.
    std::chrono::seconds _ignoreRepeatedFailuresUntil = {};
    mutable std::mutex _mutex; // protects _state
    std::shared_ptr<RilexState const> _state = std::make_shared<RilexState const>();
    std::mutex _blinkMutex; // only one thread at a time may change which drives blink
};
