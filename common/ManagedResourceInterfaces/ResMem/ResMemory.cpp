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
    // The first update also reads the SPD data of all modules. If this data comes from the BMC, the update is normally
    // fast, so the constructor waits for it. Otherwise, the constructor doesn't wait, because the ROM device needs
    // several seconds for each module.
    bool const isFirstUpdateFast = isSpdReadFromBmc();
    std::promise<void> firstUpdatePromise;
    auto const firstUpdate = firstUpdatePromise.get_future();
    _timer.emplace();
    _thread = std::jthread([this, promise = std::move(firstUpdatePromise)](std::stop_token const& stop) mutable {
        updateAndPublishModel(stop);
        promise.set_value();
        while (_timer->sleep(120s, stop))
            updateAndPublishModel(stop);
    });
    if (isFirstUpdateFast && firstUpdate.wait_for(10s) == std::future_status::ready)
        _hasChanged = false; // MemoryEventOccured() only reports later changes
}

std::shared_ptr<MemoryModel const> ResMemory::getModel() const
{
    std::lock_guard const lock(_mutex);
    return _publishedModel;
}

bool ResMemory::isHanging() const
{
    return _thread.joinable() && host::getMonotonicSeconds() - _lastProgress.load() > 5min;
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

// Creates the model if there is none yet, and replaces it if its layout has turned out to be wrong. The layout may
// depend on whether the BMC counts memory errors, which is unknown until the BMC has been opened. Returns whether a new
// model was created.
bool ResMemory::recreateModelIfNeeded()
{
    auto model = createMemoryModel(_firmware, _bmc.hasErrorCounter());
    if (model.layout == _model.layout && !_model.units.empty())
        return false;
    _model = std::move(model);
    _events.update(true); // makes updateFromRom() read the complete state, as after a memory event
    updateFromRom(_model, getRom(), _events, _logger);
    // If a module is already faulty at the start, only the module is reported as degraded, not its board or processor.
    for (auto& [number, unit] : _model.units)
        unit.degraded = false;
    return true;
}

void ResMemory::updateAndPublishModel(std::stop_token const& stop)
{
    bool const hasNewModel = _bmc.openIfClosed() && recreateModelIfNeeded();
    if (_events.update(checkForMemoryEvents(stop)))
        _logger.warn("memory events can't be read; each check reads the state of all modules instead");
    bool const hasChanged =
        updateFromRom(_model, getRom(), _events, _logger) || (!_events.needsRetry() && *_events.lastKnown());
    bool const hasReadSpd = updateSpdData(hasChanged && isSpdReadFromBmc(), stop);
    if ((hasNewModel || hasChanged || hasReadSpd) && tryToPublishModel())
        _hasChanged = true;
    _lastProgress = host::getMonotonicSeconds();
}

// Returns whether there have been memory events since the last call, or std::nullopt if this is unknown. If the BMC
// counts memory errors, new errors are treated as an event. Otherwise, reads the events from the ROM device and applies
// them to the model.
std::optional<bool> ResMemory::checkForMemoryEvents(std::stop_token const& stop)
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

// Returns whether the SPD data, in which the modules describe themselves, is read from the BMC. Otherwise, it is read
// through the ROM device.
bool ResMemory::isSpdReadFromBmc() const
{
    return _bmc.hasErrorCounter() == true && _model.layout != MemoryModel::Layout::boards;
}

// Reads the SPD data of all modules whose data is still unknown. After memory errors, also reads the second half of the
// data of faulty modules again, because it may have changed. Returns whether any data has been read.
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

// Reads the SPD data of a module from the byte with the index `begin` to the end. On failure, returns false and keeps
// the previous data.
bool ResMemory::readSpd(uint8_t unit, uint8_t socketNumber, MemoryModel::Socket& socket, size_t begin,
                        std::stop_token const& stop)
{
    constexpr size_t size = 256;
    std::vector<uint8_t> data(socket.spd.begin(), socket.spd.begin() + begin);
    while (data.size() < size) {
        auto const part =
            stop.stop_requested() ? std::vector<uint8_t>() : readPartOfSpd(unit, socketNumber, data.size());
        if (part.empty())
            return false;
        data.insert(data.end(), part.begin(), part.end());
        _lastProgress = host::getMonotonicSeconds(); // reading all modules can take minutes
    }
    socket.spd = std::move(data);
    return true;
}

// Reads one or more bytes of the SPD data, beginning with the byte with the index `begin`. Returns an empty list on
// failure.
std::vector<uint8_t> ResMemory::readPartOfSpd(uint8_t unit, uint8_t socketNumber, size_t begin)
{
    auto const offset = static_cast<uint8_t>(begin);
    if (isSpdReadFromBmc())
        return _bmc.readSpd(unit, socketNumber, offset);
    auto const byte =
        _device ? _device->readSpdByte(getRomUnitNumber(_model, unit), socketNumber, offset) : std::nullopt;
    host::waitForHardware(10ms);
    return byte ? std::vector{*byte} : std::vector<uint8_t>();
}
