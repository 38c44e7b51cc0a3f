/*
 * Builds the memory model from the firmware's tables. The layout is chosen first, because it
 * decides which number of a location becomes the key of its unit and which numbers are possible.
 * Each possible location then becomes a socket that holds copies of the records with the same
 * device handle. States are filled in last, when the number of units is final.
 */
#include "modelling.h"

#include <algorithm>
#include <set>

namespace {

using Layout = MemoryModel::Layout;

constexpr uint8_t notSet = 0xFF;

using Locations = std::vector<DmiVRTDIMMLocation*>;

bool areInOneRow(Locations const& locations)
{
    // insert() reports false for a number that is already in the set, so the sockets 1, 2, 1 fail
    // at the third record.
    std::set<uint8_t> numbers;
    return std::ranges::all_of(locations, [&](auto const* each) { return numbers.insert(each->dimmNumber).second; });
}

Layout layoutOf(Locations const& locations, std::optional<bool> errorsAreCounted)
{
    // The first record decides for the whole server.
    if (locations.empty() || locations.front()->processorNumber == 0)
        return Layout::boards;
    auto const& first = *locations.front();
    // A known answer wins over the guess. If it is unknown, two processors with the sockets 1 to 8
    // and 9 to 16 are taken as one row, but not if both have 1 to 8.
    if (!errorsAreCounted.value_or(!areInOneRow(locations)))
        return Layout::processorsInOneRow;
    return first.boardNumber == 0 || first.boardNumber == notSet ? Layout::processors : Layout::boardsOfProcessors;
}

uint8_t unitOf(DmiVRTDIMMLocation const& location, Layout layout)
{
    switch (layout) {
    case Layout::boards: return location.boardNumber == notSet ? 0 : location.boardNumber;
    case Layout::boardsOfProcessors: return location.boardNumber;
    default: return location.processorNumber;
    }
}

// The numbers come from the firmware; no server has more.
bool isPossible(DmiVRTDIMMLocation const& location, Layout layout)
{
    constexpr uint8_t mostBoards = 9, mostUnits = 32, mostSockets = 32;
    auto const unit = unitOf(location, layout);
    bool const unitExists = layout == Layout::boards ? unit <= mostBoards : unit >= 1 && unit <= mostUnits;
    // Numbers in one row run on across processors, so socket 40 is possible there and nowhere
    // else.
    return unitExists && location.dimmNumber >= 1 &&
           (location.dimmNumber <= mostSockets || layout == Layout::processorsInOneRow);
}

// The last record about a memory device; an empty one when there is none.
template <class Record, class Field>
Record recordOf(std::vector<Record*> const& records, Field reference, uint16_t device)
{
    Record found;
    for (auto const* record : records) {
        if (record->*reference == device)
            found = *record;
    }
    return found;
}

} // namespace

MemoryModel describeMemory(SmBios const& firmware, std::optional<bool> errorsAreCounted)
{
    auto const locations = firmware.all<DmiVRTDIMMLocation>();
    auto const devices = firmware.all<DmiMemoryDevice>();
    auto const addresses = firmware.all<DmiMemoryDeviceMappedAddress>();
    auto const attributes = firmware.all<DmiVRTDIMMAttributes>();

    MemoryModel model;
    model.layout = layoutOf(locations, errorsAreCounted);
    for (auto const* location : locations) {
        if (!isPossible(*location, model.layout))
            continue;
        auto const device = location->type17Handle;
        auto& unit = model.units[unitOf(*location, model.layout)];
        auto& socket = unit.sockets[location->dimmNumber];
        socket.device = recordOf(devices, &DmiMemoryDevice::handle, device);
        socket.address = recordOf(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device);
        socket.attributes = recordOf(attributes, &DmiVRTDIMMAttributes::type17Handle, device);
        // The key is the board's number in this layout, so the processor has to be kept
        // separately.
        if (model.layout == Layout::boardsOfProcessors)
            unit.processor = location->processorNumber;
        // The first speed that isn't zero stays: 0, 2400, 2133 gives 2400.
        if (model.operatingSpeed == 0)
            model.operatingSpeed = socket.device.speed;
        if (model.operatingVoltage == 0)
            model.operatingVoltage = socket.attributes.DIMMconfiguredVoltage;
    }
    // The ROM has a state for one board among others only.
    for (auto& [number, unit] : model.units) {
        // This is the exact opposite of the condition under which ask() reads a board's state.
        // Without it, the state of these units would stay unknown.
        if (model.layout != Layout::boards || model.units.size() == 1)
            unit.state.update({{.atWork = true, .locked = model.layout == Layout::boards, .removable = false}});
    }
    return model;
}
