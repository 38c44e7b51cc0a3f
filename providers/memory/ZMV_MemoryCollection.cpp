/*
 * Condenses the statuses of all boards and modules into one when the collection is constructed,
 * and publishes it on request. New hardware data therefore needs a new collection; only the
 * hanging flag can change later.
 */
#include "ZMV_MemoryCollection.h"

#include <algorithm>

namespace ZMV {

namespace {

operationalStatus getWorstStatus(std::vector<MemoryMRAMemBoardSlotObject> const& boards)
{
    // Every server has memory, so an empty list means that the memory could not be read.
    auto worst = boards.empty() ? operationalStatus::unknown : operationalStatus::ok;
    // Only the first code of each board or module counts.
    auto const includeStatus = [&]<class Data>(Data const& data) {
        // An empty socket has no operational status.
        if (auto const codes = getValue(data, &Data::getOperationalStatus))
            worst = getWorseStatus(worst, opstatusFromUint16(codes->front()));
    };
    for (auto const& board : boards) {
        includeStatus(board);
        std::ranges::for_each(board.memModuleSlots, includeStatus);
    }
    return worst;
}

} // namespace

ZMV_MemoryCollection::ZMV_MemoryCollection(Publisher const& publisher,
                                           std::vector<MemoryMRAMemBoardSlotObject> const& boards)
    : IdentifiedElement(publisher, "ZMV_MemoryCollection", "VRT:ZMV_MemoryCollection:001"),
      _status(getWorstStatus(boards))
{
}

void ZMV_MemoryCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    // The flag affects only this local value, so _status applies again once the flag is cleared. A
    // status worse than "unknown" stays visible.
    auto const status = _isMemoryHanging ? getWorseStatus(_status, operationalStatus::unknown) : _status;
    addSameValue(instance, {"Caption", "ElementName"}, "Memory Collection");
    instance.addProperty("Description", "Physical memory collection");
    addGroupStatus(instance, {{status, "Memory collection status: " + opstatusToString(status)}});
}

} // namespace ZMV
