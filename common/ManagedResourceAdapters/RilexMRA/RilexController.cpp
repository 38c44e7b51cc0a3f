#include "RilexController.h"

#include "MRAProtocol.h"
#include "jqbmic.h"

#include <set>

RilexController::RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address)
    : _logger(loggerFor(logger, "RilexController")), _board(board), _address(address)
{
    refresh();
}

std::shared_ptr<RilexState const> RilexController::current() const
{
    std::lock_guard const lock(_mutex);
    return _state;
}

void RilexController::publish(RilexState state)
{
    auto next = std::make_shared<RilexState const>(std::move(state));
    std::lock_guard const lock(_mutex);
    _state.swap(next);
}

void RilexController::refresh()
{
    auto records = bmic_read(_address);
    if (!records && !_failed)
        _logger.error("The controller at %02x:%02x.%d can't be read", _address.bus, _address.device, _address.function);
    _failed = !records;
    if (!records)
        return;
    RilexState state = {.data = {records->controller, _board, _address},
                        .volumes = {records->volumes.begin(), records->volumes.end()},
                        .enclosures = {records->enclosures.begin(), records->enclosures.end()}};
    if (auto const& licenses = records->licenses)
        state.licenses.emplace(licenses->begin(), licenses->end());
    std::set<std::string> serialNumbers;
    for (auto& drive : records->drives) {
        // One that several drives tell stands for the first only.
        if (!serialNumbers.insert(drive.serialNumber).second)
            drive.serialNumber.clear();
        state.drives.emplace_back(drive, _board.authenticatesCarriers);
    }
    publish(std::move(state));
}

void RilexController::markRemoved()
{
    _failed = false;
    if (auto const last = current()) {
        auto state = *last;
        state.data = state.data.removed();
        publish(std::move(state));
    }
}

int RilexController::identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration)
{
    std::vector<int> ids;
    for (auto const& drive : drives)
        ids.push_back(drive.getId());
    std::lock_guard const lock(_blinking);
    return bmic_blink(_address, ids, duration) ? 0 : -1;
}
