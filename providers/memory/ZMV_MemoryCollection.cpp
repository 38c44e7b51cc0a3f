#include "ZMV_MemoryCollection.h"

namespace ZMV {

namespace {

using enum operationalStatus;

// The first status counts; nothing when there is none, as of an empty socket.
template <class Data>
std::optional<operationalStatus> statusOf(Data const& data)
{
    auto const codes = valueOf(data, &Data::getOperationalStatus);
    return codes ? std::optional(opstatusFromUint16(codes->front())) : std::nullopt;
}

operationalStatus worseOfBoards(operationalStatus worst, operationalStatus next)
{
    switch (worst) {
    case ok: return next;
    case unknown: return next == degraded || next == error ? next : unknown;
    case degraded: return next == error ? error : degraded;
    case error: return error;
    default: return unknown;
    }
}

operationalStatus worseOfModules(operationalStatus worst, operationalStatus next)
{
    switch (worst) {
    case ok: return next;
    case unknown: return next == degraded ? degraded : unknown;
    case degraded: return degraded;
    default: return unknown;
    }
}

// Whether modules back each other up, even if some are used up.
bool isProtected(std::vector<MemoryMRARedundancySetObject> const& sets)
{
    return gSystemIsLMG() && sets.size() == 1 &&
           valueOf(sets.front(), &MemoryMRARedundancySetObject::getRedundancyStatus).has_value();
}

operationalStatus statusOf(std::vector<MemoryMRAMemBoardSlotObject> const& boards, bool isProtected)
{
    if (boards.empty()) // they could not be read
        return unknown;
    auto worstBoard = ok;
    auto worstModule = ok;
    for (auto const& board : boards) {
        if (auto const status = statusOf(board))
            worstBoard = worseOfBoards(worstBoard, *status);
        for (auto const& module : board.memModuleSlots) {
            if (auto const status = statusOf(module))
                worstModule = worseOfModules(worstModule, *status);
        }
    }
    switch (worstBoard) {
    case ok: return worstModule == ok || worstModule == degraded ? worstModule : unknown;
    case unknown: return worstModule == degraded ? degraded : unknown;
    case degraded: return degraded;
    case error: return isProtected ? degraded : error;
    default: return unknown;
    }
}

} // namespace

ZMV_MemoryCollection::ZMV_MemoryCollection(Publisher const& by, std::vector<MemoryMRAMemBoardSlotObject> const& boards,
                                           std::vector<MemoryMRARedundancySetObject> const& sets)
    : IdentifiedElement(by, "ZMV_MemoryCollection", "VRT:ZMV_MemoryCollection:001"),
      _status(statusOf(boards, isProtected(sets)))
{
}

void ZMV_MemoryCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName"}, "Memory Collection");
    instance.addProperty("Description", "Physical memory collection");
    addGroupStatus(instance, {{_status, "Memory collection status: " + opstatusToString(_status)}});
}

} // namespace ZMV
