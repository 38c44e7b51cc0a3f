/*
 * Reads the memory hardware, publishes it as instances with their associations, and raises alerts
 * when parts degrade. The factory pass starts the monitoring thread, reads and publishes; a
 * background pass reads again only after a change and then replaces all instances. Data flows from
 * readHardware() into the raw data members, and from there through publishMemory() into
 * _publishedParts, which raiseAlerts() examines. The factory must have published once before a
 * background pass runs, because that pass uses the collection.
 */
#include "ZMVMemoryProvider.h"

#include "associations.h"
#include "memoryAlerts.h"

#include <atomic>

namespace ZMV {

namespace {

// Returns a number that identifies a memory board. Its digits are the numbers of the cabinet, of the cell or blade, and
// of the board: 123 is board 3 in cell 2 of cabinet 1. A digit is 0 if the location doesn't contain this number. On two
// models of blade servers, the digit of the blade is always 0.
int makeBoardNumber(MemoryMRAMemBoardSlotObject const& board)
{
    auto const location = getValue<physloc_t>(board, &MemoryMRAMemBoardSlotObject::getSlotPhysLoc);
    auto const getNumberInByte = [&](size_t byte) {
        return !location || location->bytes[byte] == 0xFF ? 0 : location->bytes[byte];
    };
    constexpr size_t boardByte = 3, cellOrBladeByte = 4, cabinetByte = 7;
    // Board 3 in cell 2 of cabinet 1 gives 3 + 20 + 100 = 123. On the two blade models, the same
    // bytes give 103.
    return getNumberInByte(boardByte) + (gIs_QB20_QB40() ? 0 : 10 * getNumberInByte(cellOrBladeByte)) +
           100 * getNumberInByte(cabinetByte);
}

constexpr unsigned short unknown = 0, degraded = 3; // values of "OperationalStatus"

template <class Data>
bool hasStatus(unsigned short status, Data const& data)
{
    // Only the first code is compared. Data without a status matches nothing, not even `unknown`.
    auto const codes = getValue(data, &Data::getOperationalStatus);
    return codes && codes->front() == status;
}

constexpr unsigned short fullyRedundant = 2; // value of "RedundancyStatus"

// How many objects of ZMVMemoryProvider use the thread that memoryMRA_LoadMRI() starts. Normally, there is one object.
// If the object manager ends the provider while the hardware hangs, and then loads it again, the old object still
// exists.
std::atomic<int> monitoringProviders = 0;

} // namespace

ZMVMemoryProvider::ZMVMemoryProvider(Logger const& logger) : AlertingProvider(logger) {}

ZMVMemoryProvider::~ZMVMemoryProvider()
{
    // The collection pointer shows whether this object has ever published, so an object that never
    // did leaves the count alone. With two counted objects, the first one to go lowers the count
    // from 2 to 1, and the thread keeps running for the other.
    if (_publishedParts.collection && --monitoringProviders == 0)
        memoryMRA_UnloadMRI();
}

bool ZMVMemoryProvider::readHardware()
{
    MemoryRedundancySetMRA sets(_logger);
    // An empty result is accepted here: no redundancy set is published then, and the return value
    // doesn't depend on it.
    _redundancySets = readAllRecords(sets, _logger);
    MemoryOsMemoryMRA memory(_logger);
    _memory.poll([&](auto& data) { return memory.getFirstData(false, data); });
    MemoryBoardSlotMRA adapter(_logger);
    auto boards = readAllRecords(adapter, _logger);
    _boards.update(boards.empty() ? std::nullopt : std::optional(std::move(boards)));
    return !_memory.needsRetry() && !_boards.needsRetry();
}

bool ZMVMemoryProvider::_cmpiManagedInstanceFactory()
{
    bool const isFirstCall = !_publishedParts.collection;
    // The thread is started only if the old count is 0. A second object raises the count from 1 to
    // 2 and shares the running thread.
    if (isFirstCall && monitoringProviders++ == 0) {
        try {
            memoryMRA_LoadMRI();
        } catch (...) { // No thread could be started. The next pass tries again.
            // Without this step, the next attempt would find a count of 1 and skip the start.
            --monitoringProviders;
            throw;
        }
    }
    bool const isComplete = readHardware();
    // Publishes what is known even if reading was incomplete, so that the collection exists after
    // this call.
    publishMemory();
    return isComplete;
}

void ZMVMemoryProvider::publishMemory()
{
    auto const boards = _boards.lastKnown().value_or(std::vector<MemoryMRAMemBoardSlotObject>());
    _instances.clear();
    // The pointers refer to the old instances, so they are reset together with them.
    _publishedParts = {};
    for (auto const& data : _redundancySets) {
        auto& set = publish<ZMV_MemoryRedundancySet>(data);
        publish<ZMV_HostedMemoryRedundancySet>(ComputerSystem(), set);
        // If there are several sets, the last one gets the boards as members and is watched for
        // alerts.
        _publishedParts.redundancySet = &set;
    }
    auto& collection = publish<ZMV_MemoryCollection>(boards);
    publish<ZMV_HostedMemoryCollection>(ComputerSystem(), collection);
    _publishedParts.collection = &collection;
    if (_memory.lastKnown()) {
        auto& memory = publish<ZMV_Memory>(*_memory.lastKnown());
        publish<ZMV_SystemMemory>(ComputerSystem(), memory);
        _publishedParts.memory = &memory;
    }
    // The boards come last, because publishBoard() and publishSocketAndModule() link them to the
    // collection, the redundancy set and the system memory through _publishedParts.
    for (auto const& data : boards)
        publishBoard(data);
}

void ZMVMemoryProvider::publishBoard(MemoryMRAMemBoardSlotObject const& data)
{
    auto const place = makePlace(data, makeBoardNumber(data));
    auto& slot = publish<ZMV_MemoryBoardSlot>(place, data);
    auto& location = publish<ZMV_MemoryBoardSlotLocation>(place);
    publish<ZMV_MemoryBoardSlotElementLocation>(slot, location);
    auto& board = publish<ZMV_MemoryBoard>(place, data);
    publish<ZMV_MemberOfMemoryCollection>(*_publishedParts.collection, board);
    if (_publishedParts.redundancySet)
        publish<ZMV_MemberOfMemoryRedundancySet>(*_publishedParts.redundancySet, board);
    publish<ZMV_SystemMemoryBoard>(Chassis(), board);
    // Byte 3 holds the number of the board. If it is 0xFF, the slot is still published, but not
    // linked to the chassis.
    if (place.location.bytes[3] != 0xFF)
        publish<ZMV_SystemMemoryBoardSlot>(Chassis(), slot);
    publish<ZMV_MemoryBoardInSlot>(slot, board);
    _publishedParts.boards.push_back(&board);
    // The number is the index of the socket, counted from 0. Empty sockets count too, so it
    // doesn't depend on which sockets are populated.
    for (int number = 0; auto const& module : data.memModuleSlots)
        publishSocketAndModule(module, number++, board);
}

void ZMVMemoryProvider::publishSocketAndModule(MemoryMRAMemModuleSlotObject const& data, int number,
                                               ZMV_MemoryBoard const& board)
{
    auto const place = makePlace(data, number);
    // A socket without a location is left out together with its module. A board without a location
    // is still published, with its fallback number in the ID.
    if (place.location == BMC_physloc_NULL) {
        _logger.error("MemoryModuleSlot MRA failed to return physical location!");
        return;
    }
    auto& slot = publish<ZMV_MemoryModuleSlot>(place, data);
    auto& location = publish<ZMV_MemoryModuleSlotLocation>(place);
    publish<ZMV_MemoryModuleSlotElementLocation>(slot, location);
    publish<ZMV_MemoryModuleSlotOnBoard>(board, slot);
    // A missing answer counts as an empty socket.
    if (!getValue(data, &MemoryMRAMemModuleSlotObject::isPopulated).value_or(false))
        return;
    auto& module = publish<ZMV_MemoryModule>(place, data);
    publish<ZMV_MemoryModuleOnBoard>(board, module);
    if (_publishedParts.memory)
        publish<ZMV_RealizesMemoryModule>(module, *_publishedParts.memory);
    publish<ZMV_MemberOfMemoryCollection>(*_publishedParts.collection, module);
    publish<ZMV_SystemMemoryModule>(Chassis(), module);
    publish<ZMV_MemoryModuleInSlot>(slot, module);
    _publishedParts.modules.push_back(&module);
}

bool ZMVMemoryProvider::readHardwareIfChanged()
{
    // A change that could not be read stays pending here, even if gIsMemoryUpdated() returns false
    // in the next pass.
    _hasUnreadChanges |= gIsMemoryUpdated();
    if (!_hasUnreadChanges || !readHardware())
        return false;
    _hasUnreadChanges = false;
    return true;
}

uint32_t ZMVMemoryProvider::_backgroundWorker(Pass& pass)
{
    // Reading runs without the lock, so that slow hardware doesn't block others that need it. It
    // touches only the raw data; the published instances are replaced after the lock has been
    // taken again.
    pass.lock.unlock();
    bool const hasNewData = readHardwareIfChanged();
    pass.lock.lock();
    if (hasNewData)
        publishMemory();
    // Must follow publishMemory() and be repeated in each pass, because a new collection starts
    // with the flag cleared.
    _publishedParts.collection->setMemoryHanging(gIsMemoryHanging());
    raiseAlerts(pass);
    raiseHeartbeat(pass, memoryIndication);
    // The status of the server includes the memory if memory boards are published. Without boards, it includes the
    // memory only while the status of the system memory is "unknown".
    bool const isMemoryReported =
        !_publishedParts.boards.empty() || (_memory.lastKnown() && hasStatus(unknown, *_memory.lastKnown()));
    if (isMemoryReported)
        pass.collection = _publishedParts.collection->getInstance();
    return 0;
}

void ZMVMemoryProvider::raiseAlerts(Pass& pass)
{
    auto const redundancy = _publishedParts.redundancySet ? getValue(_publishedParts.redundancySet->getData(),
                                                                     &MemoryMRARedundancySetObject::getRedundancyStatus)
                                                          : std::nullopt;
    // The status is remembered only when an alert is raised. If it leaves 2 and returns while
    // alerts are disabled, no alert follows. A step between two values other than 2 raises another
    // alert that isn't "restored".
    if (pass.indicationsEnabled && redundancy && *redundancy != _reportedRedundancyStatus) {
        pass.raise(makeRedundancyAlert(*_publishedParts.redundancySet, *redundancy == fullyRedundant));
        _reportedRedundancyStatus = *redundancy;
    }

    std::set<std::string> reportedIds;
    auto const reportIfDegraded = [&](auto const& element) {
        // IDs are compared instead of pointers, because publishMemory() replaces the instances.
        bool const isReported = _reportedIds.contains(element.getId());
        // While alerts are disabled, a new problem stays out of the set, but one already reported
        // is kept, so that it isn't raised twice.
        if (!hasStatus(degraded, element.getData()) || (!isReported && !pass.indicationsEnabled))
            return;
        if (!isReported)
            pass.raise(makeDegradedAlert(element));
        reportedIds.insert(element.getId());
    };
    for (auto const* board : _publishedParts.boards)
        reportIfDegraded(*board);
    for (auto const* module : _publishedParts.modules)
        reportIfDegraded(*module);
    // The new set holds only parts that are degraded now. A part that recovers drops out and can
    // raise an alert again later.
    _reportedIds = std::move(reportedIds);
}

} // namespace ZMV
