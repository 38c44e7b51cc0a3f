#include "ResMemory.h"

#include <future>
#include <utility>

using namespace std::chrono_literals;

ResMemory::ResMemory(Logger const& logger)
    : _logger(logger), _firmware(logger), _hasFirmwareTables(_firmware.scan() == 0), _bmc(logger)
{
    if (!_hasFirmwareTables)
        return;
    auto const entryPoints = _firmware.getAll<DmiVRTVMT64Info>();
    auto const features = _firmware.getAll<DmiVRTFeatureSupport>();
    if (!entryPoints.empty())
        _device.emplace();
    if (!features.empty() && features.front()->flags & 1)
        _managementProcessor.emplace(logger);
    if (!_device && !_managementProcessor) {
        _logger.info("ResMemory MRI: the ROM offers no services");
        return;
    }

    _bmc.openIfClosed();
    _bmc.checkForNewErrors(); // reads the current count, so that only later errors are reported as new
    recreateModelIfNeeded();
    tryToPublishModel();
    // The first check also reads the SPD data of all modules. If this data comes from the BMC, it is normally available
    // soon, so the constructor waits for the first check. The ROM device needs several seconds for each module.
    bool const isWorthWaiting = isSpdReadFromBmc();
    std::promise<void> firstCheckPromise;
    auto const firstCheck = firstCheckPromise.get_future();
    _watch.emplace();
    _thread = std::jthread([this, promise = std::move(firstCheckPromise)](std::stop_token const& stop) mutable {
        checkForChanges(stop);
        promise.set_value();
        while (_watch->sleep(120s, stop))
            checkForChanges(stop);
    });
    if (isWorthWaiting && firstCheck.wait_for(10s) == std::future_status::ready)
        _hasChanged = false; // the first state that a caller can see is not a change
}

std::shared_ptr<MemoryModel const> ResMemory::getModel() const
{
    std::lock_guard const lock(_mutex);
    return _publishedModel;
}

// Makes getModel() return a copy of the current model. Returns false and does nothing if the firmware's tables list no
// sockets, or if the ROM can't be called.
bool ResMemory::tryToPublishModel()
{
    if (_model.units.empty() || !getRom().connect())
        return false;
    auto copy = std::make_shared<MemoryModel const>(_model);
    std::lock_guard const lock(_mutex);
    _publishedModel = std::move(copy);
    return true;
}

// Creates the model if it is still missing, or if its layout was a wrong guess. The layout may depend on whether the
// BMC counts memory errors, which is unknown until the BMC can be opened. Returns whether a model was created.
bool ResMemory::recreateModelIfNeeded()
{
    auto model = createMemoryModel(_firmware, _bmc.hasErrorCounter());
    if (model.layout == _model.layout && !_model.units.empty())
        return false;
    _model = std::move(model);
    _events.update(true); // treat the start like a memory event
    updateFromRom(_model, getRom(), _events, _logger);
    // Faults that exist from the beginning are shown only by the modules, not by their board or processor.
    for (auto& [number, unit] : _model.units)
        unit.degraded = false;
    return true;
}

void ResMemory::checkForChanges(std::stop_token const& stop)
{
    bool const hasNewModel = _bmc.openIfClosed() && recreateModelIfNeeded();
    if (_events.update(readAndApplyEvents(stop)))
        _logger.warn("nobody tells of memory events; the modules are asked");
    bool const hasChanged =
        updateFromRom(_model, getRom(), _events, _logger) || (!_events.needsRetry() && *_events.lastKnown());
    bool const hasReadSpd = updateSpdData(hasChanged && isSpdReadFromBmc(), stop);
    if ((hasNewModel || hasChanged || hasReadSpd) && tryToPublishModel())
        _hasChanged = true;
}

// Returns whether there have been memory events, or std::nullopt if this is unknown. If the ROM reports the events,
// applies each event to the model.
std::optional<bool> ResMemory::readAndApplyEvents(std::stop_token const& stop)
{
    if (_bmc.hasErrorCounter() == true)
        return _bmc.checkForNewErrors();
    if (!_device)
        return std::nullopt;
    constexpr int maxEventsPerCheck = 256;
    int eventCount = 0;
    while (eventCount < maxEventsPerCheck && !stop.stop_requested()) {
        auto const event = _device->takeEvent();
        if (!event && eventCount == 0)
            return std::nullopt;
        if (!event || event->code == 0 || event->code == 6 || event->code > 8)
            break;
        _logger.info("VMT Memory Event Detected!!! Code %d", event->code);
        applyEvent(*event, _model, getRom());
        ++eventCount;
    }
    return eventCount > 0;
}

// Returns true if the SPD data, in which modules describe themselves, is read from the BMC. Returns false if it is read
// through the ROM device.
bool ResMemory::isSpdReadFromBmc() const
{
    return _bmc.hasErrorCounter() == true && _model.layout != MemoryModel::Layout::boards;
}

// Reads the SPD data of all modules for which it is still unknown. After memory errors, also reads the second half of
// the data of faulty modules again, because the modules may have changed it. Returns whether any data has been read.
bool ResMemory::updateSpdData(bool hasNewErrors, std::stop_token const& stop)
{
    constexpr size_t beginOfChangeableData = 128;
    bool hasRead = false;
    for (auto& [unitNumber, unit] : _model.units) {
        for (auto& [number, socket] : unit.sockets) {
            if (socket.hasModule() && socket.spd.empty())
                hasRead |= readSpd(unitNumber, number, socket, 0, stop);
            else if (hasNewErrors && socket.hasFaultyModule())
                hasRead |= readSpd(unitNumber, number, socket, beginOfChangeableData, stop);
        }
    }
    return hasRead;
}

// Reads the SPD data of a module from the byte with the index `begin` to the end. If this fails, the socket keeps its
// previous data.
bool ResMemory::readSpd(uint8_t unit, uint8_t number, MemoryModel::Socket& socket, size_t begin,
                        std::stop_token const& stop)
{
    constexpr size_t size = 256;
    std::vector<uint8_t> data(socket.spd.begin(), socket.spd.begin() + begin);
    while (data.size() < size) {
        auto const part = stop.stop_requested() ? std::vector<uint8_t>() : readPartOfSpd(unit, number, data.size());
        if (part.empty())
            return false;
        data.insert(data.end(), part.begin(), part.end());
    }
    socket.spd = std::move(data);
    return true;
}

// Reads one or more bytes of the SPD data, beginning with the byte with the index `begin`. Returns an empty list on
// failure.
std::vector<uint8_t> ResMemory::readPartOfSpd(uint8_t unit, uint8_t number, size_t begin)
{
    auto const offset = static_cast<uint8_t>(begin);
    if (isSpdReadFromBmc())
        return _bmc.readSpd(unit, number, offset);
    auto const byte = _device ? _device->readSpdByte(getRomUnitNumber(_model, unit), number, offset) : std::nullopt;
    host::waitForHardware(10ms);
    return byte ? std::vector{*byte} : std::vector<uint8_t>();
}
