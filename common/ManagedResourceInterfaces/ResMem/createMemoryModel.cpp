#include "modelling.h"

#include <algorithm>
#include <set>

namespace {

using Layout = MemoryModel::Layout;

constexpr uint8_t notSet = 0xFF;

using Locations = std::vector<DmiVRTDIMMLocation*>;

bool areSocketNumbersUnique(Locations const& locations)
{
    std::set<uint8_t> numbers;
    return std::ranges::all_of(locations, [&](auto const* each) { return numbers.insert(each->dimmNumber).second; });
}

Layout determineLayout(Locations const& locations, std::optional<bool> hasErrorCounter)
{
    if (locations.empty() || locations.front()->processorNumber == 0)
        return Layout::boards;
    auto const& first = *locations.front();
    // If the BMC counts memory errors, the ROM numbers the sockets of each processor or board separately. Otherwise, it
    // numbers the sockets of all processors consecutively. As long as it is unknown whether the BMC counts errors, the
    // numbering is guessed: it is considered consecutive if no socket number occurs twice in the firmware's tables.
    if (!hasErrorCounter.value_or(!areSocketNumbersUnique(locations)))
        return Layout::processorsWithConsecutiveSockets;
    return first.boardNumber == 0 || first.boardNumber == notSet ? Layout::processors : Layout::boardsOfProcessors;
}

// Returns the number of the board or processor to which a socket belongs. This number is the key in MemoryModel::units.
uint8_t getUnitNumber(DmiVRTDIMMLocation const& location, Layout layout)
{
    switch (layout) {
    case Layout::boards: return location.boardNumber == notSet ? 0 : location.boardNumber;
    case Layout::boardsOfProcessors: return location.boardNumber;
    default: return location.processorNumber;
    }
}

// Returns whether the numbers of the board or processor and of the socket are plausible.
bool isValid(DmiVRTDIMMLocation const& location, Layout layout)
{
    constexpr uint8_t maxBoard = 9, maxUnit = 32, maxSocket = 32;
    auto const unit = getUnitNumber(location, layout);
    bool const isUnitValid = layout == Layout::boards ? unit <= maxBoard : unit >= 1 && unit <= maxUnit;
    return isUnitValid && location.dimmNumber >= 1 &&
           (location.dimmNumber <= maxSocket || layout == Layout::processorsWithConsecutiveSockets);
}

// Returns a copy of the record whose member `handleMember` contains the handle of a memory device. If several records
// match, returns the last one. If no record matches, returns an empty record.
template <class Record, class Field>
Record findRecordOfDevice(std::vector<Record*> const& records, Field handleMember, uint16_t deviceHandle)
{
    Record found;
    for (auto const* record : records) {
        if (record->*handleMember == deviceHandle)
            found = *record;
    }
    return found;
}

} // namespace

MemoryModel createMemoryModel(SmBios const& firmware, std::optional<bool> hasErrorCounter)
{
    auto const locations = firmware.getAll<DmiVRTDIMMLocation>();
    auto const devices = firmware.getAll<DmiMemoryDevice>();
    auto const addresses = firmware.getAll<DmiMemoryDeviceMappedAddress>();
    auto const attributes = firmware.getAll<DmiVRTDIMMAttributes>();

    MemoryModel model;
    model.layout = determineLayout(locations, hasErrorCounter);
    for (auto const* location : locations) {
        if (!isValid(*location, model.layout))
            continue;
        auto const device = location->type17Handle;
        auto& unit = model.units[getUnitNumber(*location, model.layout)];
        auto& socket = unit.sockets[location->dimmNumber];
        socket.device = findRecordOfDevice(devices, &DmiMemoryDevice::handle, device);
        socket.address = findRecordOfDevice(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device);
        socket.attributes = findRecordOfDevice(attributes, &DmiVRTDIMMAttributes::type17Handle, device);
        if (model.layout == Layout::boardsOfProcessors)
            unit.processor = location->processorNumber;
        if (model.operatingSpeed == 0)
            model.operatingSpeed = socket.device.speed;
        if (model.operatingVoltage == 0)
            model.operatingVoltage = socket.attributes.DIMMconfiguredVoltage;
    }
    // The ROM only reports the state of boards that don't belong to processors, and only if there are several of them.
    // In all other cases, the state never changes and is set here.
    for (auto& [number, unit] : model.units) {
        if (model.layout != Layout::boards || model.units.size() == 1)
            unit.state.update({{.inUse = true, .locked = model.layout == Layout::boards, .removable = false}});
    }
    return model;
}
