#include "ZMVMemoryProvider.h"

#include "associations.h"
#include "memoryAlerts.h"

namespace ZMV {

namespace {

// Every part of the place that is set has its digit.
int boardNumber(MemoryMRAMemBoardSlotObject const& board)
{
    auto const location = getValue<physloc_t>(board, &MemoryMRAMemBoardSlotObject::getSlotPhysLoc);
    auto const part = [&](size_t byte) {
        return !location || location->bytes[byte] == 0xFF ? 0 : location->bytes[byte];
    };
    return part(3) + (gIs_QB20_QB40() ? 0 : 10 * part(4)) + 100 * part(7);
}

constexpr unsigned short unknown = 0, degraded = 3;

template <class Data>
bool is(unsigned short status, Data const& data)
{
    auto const codes = getValue(data, &Data::getOperationalStatus);
    return codes && codes->front() == status;
}

constexpr unsigned short fullyRedundant = 2;

} // namespace

ZMVMemoryProvider::ZMVMemoryProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger)
{
}

ZMVMemoryProvider::~ZMVMemoryProvider()
{
    memoryMRA_UnloadMRI();
}

// Whether all of it could be read: every server has a memory and boards.
bool ZMVMemoryProvider::readHardware()
{
    MemoryRedundancySetMRA sets(_logger);
    _sets = readAllRecords(sets, _logger);
    MemoryOsMemoryMRA memory(_logger);
    _memory.poll([&](auto& data) { return memory.getFirstData(false, data); });
    MemoryBoardSlotMRA adapter(_logger);
    auto boards = readAllRecords(adapter, _logger);
    _boards.update(boards.empty() ? std::nullopt : std::optional(std::move(boards)));
    return !_memory.needsRetry() && !_boards.needsRetry();
}

bool ZMVMemoryProvider::_cmpiManagedInstanceFactory()
{
    if (!_parts.collection) // the first time
        memoryMRA_LoadMRI();
    bool const isComplete = readHardware();
    publishMemory();
    return isComplete;
}

void ZMVMemoryProvider::publishMemory()
{
    auto const boards = _boards.lastKnown().value_or(std::vector<MemoryMRAMemBoardSlotObject>());
    _instances.clear();
    _parts = {};
    for (auto const& data : _sets) {
        auto& set = publish<ZMV_MemoryRedundancySet>(data);
        publish<ZMV_HostedMemoryRedundancySet>(ComputerSystem(), set);
        _parts.set = &set;
    }
    auto& collection = publish<ZMV_MemoryCollection>(boards);
    publish<ZMV_HostedMemoryCollection>(ComputerSystem(), collection);
    _parts.collection = &collection;
    if (_memory.lastKnown()) {
        auto& memory = publish<ZMV_Memory>(*_memory.lastKnown());
        publish<ZMV_SystemMemory>(ComputerSystem(), memory);
        _parts.memory = &memory;
    }
    for (auto const& data : boards)
        publishBoard(data);
}

void ZMVMemoryProvider::publishBoard(MemoryMRAMemBoardSlotObject const& data)
{
    auto const place = placeOf(data, boardNumber(data));
    auto& slot = publish<ZMV_MemoryBoardSlot>(place, data);
    auto& location = publish<ZMV_MemoryBoardSlotLocation>(place);
    publish<ZMV_MemoryBoardSlotElementLocation>(slot, location);
    auto& board = publish<ZMV_MemoryBoard>(place, data);
    publish<ZMV_MemberOfMemoryCollection>(*_parts.collection, board);
    if (_parts.set)
        publish<ZMV_MemberOfMemoryRedundancySet>(*_parts.set, board);
    publish<ZMV_SystemMemoryBoard>(Chassis(), board);
    if (place.location.bytes[3] != 0xFF)
        publish<ZMV_SystemMemoryBoardSlot>(Chassis(), slot);
    publish<ZMV_MemoryBoardInSlot>(slot, board);
    _parts.boards.push_back(&board);
    for (int number = 0; auto const& module : data.memModuleSlots)
        publishModule(module, number++, board);
}

void ZMVMemoryProvider::publishModule(MemoryMRAMemModuleSlotObject const& data, int number,
                                      ZMV_MemoryBoard const& board)
{
    auto const place = placeOf(data, number);
    if (place.location == BMC_physloc_NULL) {
        _logger.error("MemoryModuleSlot MRA failed to return physical location!");
        return;
    }
    auto& slot = publish<ZMV_MemoryModuleSlot>(place, data);
    auto& location = publish<ZMV_MemoryModuleSlotLocation>(place);
    publish<ZMV_MemoryModuleSlotElementLocation>(slot, location);
    publish<ZMV_MemoryModuleSlotOnBoard>(board, slot);
    if (!getValue(data, &MemoryMRAMemModuleSlotObject::isPopulated).value_or(false))
        return;
    auto& module = publish<ZMV_MemoryModule>(place, data);
    publish<ZMV_MemoryModuleOnBoard>(board, module);
    if (_parts.memory)
        publish<ZMV_RealizesMemoryModule>(module, *_parts.memory);
    publish<ZMV_MemberOfMemoryCollection>(*_parts.collection, module);
    publish<ZMV_SystemMemoryModule>(Chassis(), module);
    publish<ZMV_MemoryModuleInSlot>(slot, module);
    _parts.modules.push_back(&module);
}

// Whether the memory has changed and could be read. One that can't be read stays as it was until it can.
bool ZMVMemoryProvider::readNews()
{
    _isOutdated |= gIsMemoryUpdated();
    if (!_isOutdated || !readHardware())
        return false;
    _isOutdated = false;
    return true;
}

uint32_t ZMVMemoryProvider::_backgroundWorker(Pass& pass)
{
    pass.lock.unlock();
    bool const isNew = readNews();
    pass.lock.lock();
    if (isNew)
        publishMemory();
    report(pass);
    raiseHeartbeat(pass, memoryIndication);
    // A host that tells of no memory leaves nothing unanswered.
    bool const isTold = !_parts.boards.empty() || (_memory.lastKnown() && is(unknown, *_memory.lastKnown()));
    if (_parts.collection && isTold)
        pass.collection = _parts.collection->getInstance();
    return 0;
}

// Raises one alert for each degradation, also for one that is older than the subscription.
void ZMVMemoryProvider::report(Pass& pass)
{
    auto const redundancy =
        _parts.set ? getValue(_parts.set->data(), &MemoryMRARedundancySetObject::getRedundancyStatus) : std::nullopt;
    if (pass.indicationsEnabled && redundancy && *redundancy != _redundancyStatus) {
        pass.raise(memoryAlert(*_parts.set, *redundancy == fullyRedundant));
        _redundancyStatus = *redundancy;
    }

    std::set<std::string> reported;
    auto const follow = [&](auto const& element) {
        bool const isKnown = _reported.contains(element.id());
        if (!is(degraded, element.data()) || (!isKnown && !pass.indicationsEnabled))
            return;
        if (!isKnown)
            pass.raise(memoryAlert(element));
        reported.insert(element.id());
    };
    for (auto const* board : _parts.boards)
        follow(*board);
    for (auto const* module : _parts.modules)
        follow(*module);
    _reported = std::move(reported);
}

} // namespace ZMV
