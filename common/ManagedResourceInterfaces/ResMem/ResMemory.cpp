#include "ResMemory.h"

#include <future>
#include <utility>

using namespace std::chrono_literals;

ResMemory::ResMemory(Logger const& logger)
    : _logger(logger), _firmware(logger), _hasFirmware(_firmware.scan() == 0), _bmc(logger)
{
    if (!_hasFirmware)
        return;
    auto const entryPoints = _firmware.all<DmiVRTVMT64Info>();
    auto const features = _firmware.all<DmiVRTFeatureSupport>();
    if (!entryPoints.empty())
        _device.emplace();
    if (!features.empty() && features.front()->flags & 1)
        _processor.emplace(logger);
    if (!_device && !_processor) {
        _logger.info("ResMemory MRI: the ROM offers no services");
        return;
    }

    _bmc.open();
    _bmc.hasCountedErrors(); // the modules show those until now
    describe();
    publish();
    // The first look reads the modules. The ROM's device takes seconds for each, the BMC only when it is slow.
    bool const isAwaited = bmcReadsModules();
    std::promise<void> first;
    auto const firstLook = first.get_future();
    _watch.emplace();
    _thread = std::jthread([this, first = std::move(first)](std::stop_token const& stop) mutable {
        look(stop);
        first.set_value();
        while (_watch->sleep(120s, stop))
            look(stop);
    });
    if (isAwaited && firstLook.wait_for(10s) == std::future_status::ready)
        _hasChanged = false; // nobody has seen it otherwise
}

std::shared_ptr<MemoryModel const> ResMemory::current() const
{
    std::lock_guard const lock(_mutex);
    return _current;
}

// Whether there is anything to publish: sockets, and a ROM that can be asked about them.
bool ResMemory::publish()
{
    if (_model.units.empty() || !rom().isThere())
        return false;
    auto next = std::make_shared<MemoryModel const>(_model);
    std::lock_guard const lock(_mutex);
    _current = std::move(next);
    return true;
}

// Whether the ROM numbers the modules otherwise than was thought.
bool ResMemory::describe()
{
    auto model = describeMemory(_firmware, _bmc.countsErrors());
    if (model.layout == _model.layout && !_model.units.empty())
        return false;
    _model = std::move(model);
    _events.update(true);
    refresh(_model, rom(), _events, _logger);
    // What is wrong from the start is told of the modules alone.
    for (auto& [number, unit] : _model.units)
        unit.degraded = false;
    return true;
}

void ResMemory::look(std::stop_token const& stop)
{
    // A BMC that comes late tells whether it counts errors.
    bool const isNew = _bmc.open() && describe();
    if (_events.update(takeEvents(stop)))
        _logger.warn("nobody tells of memory events; the modules are asked");
    bool const hasChanged = refresh(_model, rom(), _events, _logger) || (!_events.needsRetry() && *_events.lastKnown());
    bool const hasRead = readModules(hasChanged && bmcReadsModules(), stop);
    if ((isNew || hasChanged || hasRead) && publish())
        _hasChanged = true;
}

// Whether anything has happened; nothing when nobody tells.
std::optional<bool> ResMemory::takeEvents(std::stop_token const& stop)
{
    if (_bmc.countsErrors() == true)
        return _bmc.hasCountedErrors();
    if (!_device)
        return std::nullopt;
    constexpr int mostAtOnce = 256;
    int taken = 0;
    while (taken < mostAtOnce && !stop.stop_requested()) {
        auto const event = _device->takeEvent();
        if (!event && taken == 0)
            return std::nullopt;
        if (!event || event->code == 0 || event->code == 6 || event->code > 8)
            break;
        _logger.info("VMT Memory Event Detected!!! Code %d", event->code);
        apply(*event, _model, rom());
        ++taken;
    }
    return taken > 0;
}

bool ResMemory::bmcReadsModules() const
{
    return _bmc.countsErrors() == true && _model.layout != MemoryModel::Layout::boards;
}

// Reads what modules say of themselves: all of it once, and after errors what the bad ones have noted since. Whether
// any could be read.
bool ResMemory::readModules(bool afterErrors, std::stop_token const& stop)
{
    constexpr size_t beginningOfNotes = 128;
    bool hasRead = false;
    for (auto& [unitNumber, unit] : _model.units) {
        for (auto& [number, socket] : unit.sockets) {
            if (socket.holdsModule() && socket.spd.empty())
                hasRead |= readModule(unitNumber, number, socket, 0, stop);
            else if (afterErrors && socket.holdsBadModule())
                hasRead |= readModule(unitNumber, number, socket, beginningOfNotes, stop);
        }
    }
    return hasRead;
}

// From a place to the end. A module that can't be read to its end keeps what it had.
bool ResMemory::readModule(uint8_t unit, uint8_t number, MemoryModel::Socket& socket, size_t begin,
                           std::stop_token const& stop)
{
    constexpr size_t size = 256;
    std::vector<uint8_t> data(socket.spd.begin(), socket.spd.begin() + begin);
    while (data.size() < size) {
        auto const more = stop.stop_requested() ? std::vector<uint8_t>() : readSome(unit, number, data.size());
        if (more.empty())
            return false;
        data.insert(data.end(), more.begin(), more.end());
    }
    socket.spd = std::move(data);
    return true;
}

// One byte or more; none when they can't be read.
std::vector<uint8_t> ResMemory::readSome(uint8_t unit, uint8_t number, size_t begin)
{
    auto const place = static_cast<uint8_t>(begin);
    if (bmcReadsModules())
        return _bmc.readModule(unit, number, place);
    auto const byte = _device ? _device->moduleByte(romUnit(_model, unit), number, place) : std::nullopt;
    host::waitForHardware(10ms);
    return byte ? std::vector{*byte} : std::vector<uint8_t>();
}
