#include "ZMV_MemoryCollection.h"

#include <algorithm>

namespace ZMV {

namespace {

operationalStatus worstOf(std::vector<MemoryMRAMemBoardSlotObject> const& boards)
{
    auto worst = boards.empty() ? operationalStatus::unknown : operationalStatus::ok; // empty: they could not be read
    auto const add = [&]<class Data>(Data const& data) {
        if (auto const codes = getValue(data, &Data::getOperationalStatus)) // an empty socket has none
            worst = getWorseStatus(worst, opstatusFromUint16(codes->front()));
    };
    for (auto const& board : boards) {
        add(board);
        std::ranges::for_each(board.memModuleSlots, add);
    }
    return worst;
}

} // namespace

ZMV_MemoryCollection::ZMV_MemoryCollection(Publisher const& publisher,
                                           std::vector<MemoryMRAMemBoardSlotObject> const& boards)
    : IdentifiedElement(publisher, "ZMV_MemoryCollection", "VRT:ZMV_MemoryCollection:001"), _status(worstOf(boards))
{
}

void ZMV_MemoryCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName"}, "Memory Collection");
    instance.addProperty("Description", "Physical memory collection");
    addGroupStatus(instance, {{_status, "Memory collection status: " + opstatusToString(_status)}});
}

} // namespace ZMV
