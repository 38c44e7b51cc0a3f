/*
 * Polls a RAID controller and publishes each result as an immutable snapshot. refresh() copies the
 * current state, converts the new host records, merges them into the copy and swaps it in. Readers
 * take the pointer with getState() and then need no lock, because a later refresh builds another
 * object. A part that couldn't be read travels as an empty optional, which keeps it distinct from
 * an empty list.
 */
#include "RilexController.h"

#include "MRAProtocol.h"
#include "hostTime.h"
#include "jqbmic.h"

#include <set>

namespace {

template <class Record, class HostRecord>
std::optional<std::vector<Record>> toRecords(std::optional<std::vector<HostRecord>> const& hostRecords)
{
    return hostRecords ? std::optional(std::vector<Record>(hostRecords->begin(), hostRecords->end())) : std::nullopt;
}

// Creates the records of a controller's drives, and gives each drive an identity. A drive with a unique serial number
// is identified by this number. Any other drive keeps its previous identity while it stays in the same place. Two
// drives only get the same identity if the controller reports the same box, bay and port for both.
std::optional<std::vector<RilexPhysicalDisk>> makeDrives(std::optional<std::vector<host::RaidDrive>> const& hostRecords,
                                                         bool canAuthenticateCarriers,
                                                         std::vector<RilexPhysicalDisk> const& previousDrives)
{
    if (!hostRecords)
        return std::nullopt;
    std::vector<RilexPhysicalDisk> drives;
    std::multiset<std::string> serialNumbers;
    for (auto const& record : *hostRecords) {
        auto const& drive = drives.emplace_back(record, canAuthenticateCarriers);
        if (!drive.getSerialNumber().empty())
            serialNumbers.insert(drive.getIdentity().serialNumber);
    }
    std::set<RilexIdentity> identities;
    std::vector<RilexPhysicalDisk*> drivesToIdentify;
    // This pass reserves the identities that drives keep from the previous poll, so that the next
    // pass can't give them away. If two drives claim the same previous identity, the first in the
    // list keeps it. Pointers into the vector are valid here because it no longer grows.
    for (auto& drive : drives) {
        bool const hasUniqueSerialNumber = serialNumbers.count(drive.getIdentity().serialNumber) == 1;
        if (hasUniqueSerialNumber || !drive.copyPreviousIdentity(previousDrives) ||
            !identities.insert(drive.getIdentity()).second)
            drivesToIdentify.push_back(&drive);
    }
    // Tries further identities until one is free. If useNextIdentity() returns false, the drive
    // stays with a duplicate.
    for (auto* const drive : drivesToIdentify)
        while (!identities.insert(drive->getIdentity()).second && drive->useNextIdentity()) {
        }
    return drives;
}

} // namespace

RilexController::RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address,
                                 SerialNumberOwners& serialNumberOwners)
    : _logger(makeClassLogger(logger, "RilexController")),
      _board(board),
      _address(address),
      _serialNumberOwners(serialNumberOwners)
{
    refresh();
}

std::shared_ptr<RilexState const> RilexController::getState() const
{
    std::lock_guard const lock(_mutex);
    return _state;
}

RilexControllerData RilexController::getVZData() const
{
    auto const state = getState();
    if (state->data.isKnown())
        return *state->data.lastKnown();
    return state->data.lastKnown().value_or(RilexControllerData({}, _board, _address)).copyWithUnknownStatus();
}

// The replaced state is released after the mutex, because newState is declared before the lock and
// so is destroyed after it.
void RilexController::setState(RilexState state)
{
    auto newState = std::make_shared<RilexState const>(std::move(state));
    std::lock_guard const lock(_mutex);
    _state.swap(newState);
}

void RilexController::refresh()
{
    auto const records = bmic_read_records(_address);
    auto state = *getState();
    std::string failures;
    auto const now = host::getMonotonicSeconds();
    bool const isRepeatedFailure = now < _ignoreRepeatedFailuresUntil;
    // The first failure of a value at second 100 sets the limit to 110. If it fails again at 103,
    // the value stays as it is; at 110 the failure counts. All values share this limit: if another
    // one first fails at 105, the limit moves to 115 for both.
    auto const storeResult = [&](char const* valueName, auto& polledValue, auto result) {
        if (!result) {
            if (isRepeatedFailure && polledValue.needsRetry())
                return;
            _ignoreRepeatedFailuresUntil = now + std::chrono::seconds(10);
        }
        if (polledValue.update(std::move(result)))
            failures += (failures.empty() ? "" : ", ") + std::string(valueName);
    };
    storeResult("status", state.data, makeData(records.controller));
    // makeDrives() finishes before the update, so it still compares with the drives of the
    // previous poll.
    storeResult("drives", state.drives,
                makeDrives(records.drives, _board.canAuthenticateCarriers, getLastKnownRecords(state.drives)));
    storeResult("volumes", state.volumes, toRecords<RilexLogicalDisk>(records.volumes));
    storeResult("enclosures", state.enclosures, toRecords<RilexEnclosure>(records.enclosures));
    storeResult("licences", state.licenses, toRecords<RilexLicense>(records.licenses));
    if (!failures.empty())
        _logger.error("the RAID controller at %02x:%02x.%d doesn't return its %s", _address.bus, _address.device,
                      _address.function, failures.c_str());
    setState(std::move(state));
}

// try_emplace() leaves an existing entry alone, so the first controller keeps the number, also
// when it is read again. No lock guards the shared map here, so controllers that share it must be
// created and refreshed one at a time.
std::optional<RilexControllerData> RilexController::makeData(std::optional<host::RaidController> const& record)
{
    if (!record)
        return std::nullopt;
    RilexControllerData const data(*record, _board, _address);
    std::string serialNumber;
    data.getControllerSerialNumber(serialNumber);
    bool const isFirstOwner =
        serialNumber.empty() || _serialNumberOwners.try_emplace(serialNumber, _address).first->second == _address;
    return isFirstOwner ? data : data.copyWithSubstituteSerialNumber();
}

// A failure that refresh() ignores leaves needsRetry() true, so another refresh is still
// requested.
bool RilexController::needsRefresh() const
{
    auto const state = getState();
    return state->data.needsRetry() || state->drives.needsRetry() || state->volumes.needsRetry() ||
           state->enclosures.needsRetry() || state->licenses.needsRetry();
}

int RilexController::identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration)
{
    std::vector<int> ids;
    for (auto const& drive : drives)
        ids.push_back(drive.getId());
    // This mutex is separate from the one for the state, so getState() doesn't wait for the
    // command.
    std::lock_guard const lock(_blinkMutex);
    return bmic_set_blinking_drives(_address, ids, duration) ? 0 : -1;
}
