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

// All data of a RAID controller. RilexController::refresh() never changes an existing object, but creates a new object
// with the new data.
struct RilexState {
    PolledValue<RilexControllerData> data;
    PolledValue<std::vector<RilexPhysicalDisk>> drives;
    PolledValue<std::vector<RilexLogicalDisk>> volumes;
    PolledValue<std::vector<RilexEnclosure>> enclosures;
    PolledValue<std::vector<RilexLicense>> licenses;
};

// Returns the list that was last read successfully, or an empty list if it has never been read.
template <class Record>
std::vector<Record> const& getLastKnownRecords(PolledValue<std::vector<Record>> const& records)
{
    static std::vector<Record> const none;
    return records.lastKnown() ? *records.lastKnown() : none;
}

// A RAID controller of the server. All functions except refresh() are thread-safe.
class RilexController {
public:
    // Maps each serial number to the address of the first controller that has reported this number. If a second
    // controller reports the same number, the second controller is treated as if it had no serial number.
    using SerialNumberOwners = std::map<std::string, pcidev_t>;

    RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address,
                    SerialNumberOwners& serialNumberOwners);

    // Returns the data that refresh() has read last. Never returns null.
    std::shared_ptr<RilexState const> getState() const;

    // Returns the last known data of the controller itself. The status of the controller, its cache and its battery is
    // unknown if the last two attempts to read this data have failed, or if the data has never been read.
    RilexControllerData getVZData() const;
    std::vector<RilexPhysicalDisk> getAllPhysicalDisks() const { return getLastKnownRecords(getState()->drives); }
    std::vector<RilexLogicalDisk> getAllLogicalDisks() const { return getLastKnownRecords(getState()->volumes); }
    std::vector<RilexEnclosure> getAllEnclosures() const { return getLastKnownRecords(getState()->enclosures); }
    std::vector<RilexLicense> getAllLicenseKey() const { return getLastKnownRecords(getState()->licenses); }
    bool getSupportsTallowCarrierAuthentication() const { return _board.canAuthenticateCarriers; }

    // Makes the lights of these drives blink, so that an administrator can find the drives. All other drives of the
    // controller stop blinking. The duration is in tenths of a second. Returns 0, or -1 if the controller rejects the
    // command.
    int identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration);
    int identifyAllPhysicalDisks(unsigned duration) { return identifyPhysicalDisks(getAllPhysicalDisks(), duration); }

    // Reads all data from the controller. Only the adapter may call this function, and only from one thread at a time.
    void refresh();
    // Returns true if the last call of refresh() couldn't read all data.
    bool needsRefresh() const;
    pcidev_t const& getAddress() const { return _address; }

private:
    void setState(RilexState state);
    std::optional<RilexControllerData> makeData(std::optional<host::RaidController> const& record);

    Logger const _logger;
    RilexBoard const& _board;
    pcidev_t const _address;
    SerialNumberOwners& _serialNumberOwners;
    // Until this time, refresh() ignores repeated failures to read a value. Otherwise, the values of a busy controller
    // could become unknown within a moment: the controller may send several events, refresh() is called after each
    // event, and a value becomes unknown when reading it fails twice.
    std::chrono::seconds _ignoreRepeatedFailuresUntil = {};
    mutable std::mutex _mutex; // protects _state
    std::shared_ptr<RilexState const> _state = std::make_shared<RilexState const>();
    std::mutex _blinkMutex; // only one thread at a time may change which drives blink
};
