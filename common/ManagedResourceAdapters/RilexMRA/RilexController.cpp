#include "RilexController.h"

#include "MRAProtocol.h"
#include "hostTime.h"
#include "jqbmic.h"

#include <set>

namespace {

template <class Record, class Answer>
std::optional<std::vector<Record>> toRecords(std::optional<std::vector<Answer>> const& answers)
{
    return answers ? std::optional(std::vector<Record>(answers->begin(), answers->end())) : std::nullopt;
}

// Each with an identity of its own, which it keeps while it stays in its place. One that is alone in telling its serial
// number is always known by that.
std::optional<std::vector<RilexPhysicalDisk>> toDrives(std::optional<std::vector<host::RaidDrive>> const& answers,
                                                       bool controllerAuthenticatesCarriers,
                                                       std::vector<RilexPhysicalDisk> const& before)
{
    if (!answers)
        return std::nullopt;
    std::vector<RilexPhysicalDisk> drives;
    std::multiset<std::string> serialNumbers;
    for (auto const& answer : *answers) {
        auto const& drive = drives.emplace_back(answer, controllerAuthenticatesCarriers);
        if (!drive.getSerialNumber().empty())
            serialNumbers.insert(drive.identity().serialNumber);
    }
    std::set<RilexIdentity> identities;
    std::vector<RilexPhysicalDisk*> others;
    for (auto& drive : drives) {
        bool const isAlone = serialNumbers.count(drive.identity().serialNumber) == 1;
        if (isAlone || !drive.identifyAsIn(before) || !identities.insert(drive.identity()).second)
            others.push_back(&drive);
    }
    for (auto* const drive : others)
        while (!identities.insert(drive->identity()).second && drive->identifyOtherwise()) {
        }
    return drives;
}

} // namespace

RilexController::RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address,
                                 SerialNumbers& serialNumbers)
    : _logger(makeClassLogger(logger, "RilexController")),
      _board(board),
      _address(address),
      _serialNumbers(serialNumbers)
{
    refresh();
}

std::shared_ptr<RilexState const> RilexController::current() const
{
    std::lock_guard const lock(_mutex);
    return _state;
}

RilexControllerData RilexController::getVZData() const
{
    auto const state = current();
    if (state->data.isKnown())
        return *state->data.lastKnown();
    return state->data.lastKnown().value_or(RilexControllerData({}, _board, _address)).silent();
}

void RilexController::publish(RilexState state)
{
    auto next = std::make_shared<RilexState const>(std::move(state));
    std::lock_guard const lock(_mutex);
    _state.swap(next);
}

void RilexController::refresh()
{
    auto const records = bmic_read_records(_address);
    auto state = *current();
    std::string failures;
    auto const now = host::getMonotonicSeconds();
    bool const isSameFailure = now < _sameFailureUntil;
    auto const take = [&](char const* what, auto& reading, auto answer) {
        if (!answer) {
            if (isSameFailure && reading.needsRetry())
                return;
            _sameFailureUntil = now + std::chrono::seconds(10);
        }
        if (reading.update(std::move(answer)))
            failures += (failures.empty() ? "" : ", ") + std::string(what);
    };
    take("status", state.data, toData(records.controller));
    take("drives", state.drives, toDrives(records.drives, _board.authenticatesCarriers, lastOf(state.drives)));
    take("volumes", state.volumes, toRecords<RilexLogicalDisk>(records.volumes));
    take("enclosures", state.enclosures, toRecords<RilexEnclosure>(records.enclosures));
    take("licences", state.licenses, toRecords<RilexLicense>(records.licenses));
    if (!failures.empty())
        _logger.error("The controller at %02x:%02x.%d doesn't tell its %s", _address.bus, _address.device,
                      _address.function, failures.c_str());
    publish(std::move(state));
}

std::optional<RilexControllerData> RilexController::toData(std::optional<host::RaidController> const& record)
{
    if (!record)
        return std::nullopt;
    RilexControllerData const data(*record, _board, _address);
    std::string serialNumber;
    data.getControllerSerialNumber(serialNumber);
    bool const isOwn =
        serialNumber.empty() || _serialNumbers.try_emplace(serialNumber, _address).first->second == _address;
    return isOwn ? data : data.withoutSerialNumber();
}

bool RilexController::needsRefresh() const
{
    auto const state = current();
    return state->data.needsRetry() || state->drives.needsRetry() || state->volumes.needsRetry() ||
           state->enclosures.needsRetry() || state->licenses.needsRetry();
}

int RilexController::identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration)
{
    std::vector<int> ids;
    for (auto const& drive : drives)
        ids.push_back(drive.getId());
    std::lock_guard const lock(_blinking);
    return bmic_set_blinking_drives(_address, ids, duration) ? 0 : -1;
}
