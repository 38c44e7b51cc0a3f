/*
 * Builds the alerts for degraded modules, degraded boards and changes of the memory redundancy.
 * Each alert combines an event number with a suffix for the message and the path of the CIM
 * instance concerned. The alerts for modules and for the redundancy also carry trap variables.
 */
#include "memoryAlerts.h"

namespace ZMV {

namespace {

std::vector<TrapVariable> makeModuleTrapVariables(MemoryMRAMemModuleSlotObject const& module,
                                                  std::string const& serverSystemId)
{
    using Data = MemoryMRAMemModuleSlotObject;
    auto const location = getValue<physloc_t>(module, &Data::getPhysLoc).value_or(physloc_t());
    // The board byte 0xFF is reported as board 0. For example, board byte 0xFF and socket byte 3
    // give the OID suffix ".0.3".
    int32_t const board = location.bytes[3] == 0xFF ? 0 : location.bytes[3];
    int32_t const socket = location.bytes[2];
    // The shift multiplies by 1024, so a capacity of 4096 becomes 4194304 kilobytes. A missing
    // capacity is reported as 0.
    auto const kilobytes = static_cast<int32_t>(getValue(module, &Data::getCapacity).value_or(0) << 10);
    auto const oidSuffix = "." + std::to_string(board) + "." + std::to_string(socket);
    return makeTrap(6056, 12,
                    {{"tlvHeResMemBoardIndex", board, ".6.2.14.11.1.1" + oidSuffix},
                     {"tlvHeResMemModuleIndex", socket, ".6.2.14.11.1.2" + oidSuffix},
                     {"tlvHeResMemModuleSparePartNo", getValue(module, &Data::getPartNumber).value_or(""),
                      ".6.2.14.11.1.3" + oidSuffix},
                     {"tlvSiMemModuleSize", kilobytes, ".2.2.4.5.1.3" + oidSuffix},
                     {"tlvSiServerSystemId", serverSystemId, ".2.2.4.17"}});
}

} // namespace

Alert makeDegradedAlert(ZMV_MemoryModule const& module)
{
    return {.alertClass = memoryIndication,
            .event = memoryModuleDegraded,
            .suffix = "(" + module.getDisplayName() + ")",
            .element = module.getPath().str(),
            .trap = makeModuleTrapVariables(module.getData(), ZMVUtil::getServerSystemId(Logger()))};
}

Alert makeDegradedAlert(ZMV_MemoryBoard const& board)
{
    // Unlike the alert for a module, this one sets no trap variables.
    return {.alertClass = memoryIndication,
            .event = memoryBoardDegraded,
            .suffix = "(" + board.getDisplayName() + ")",
            .element = board.getPath().str()};
}

Alert makeRedundancyAlert(ZMV_MemoryRedundancySet const& set, bool isRestored)
{
    using Data = MemoryMRARedundancySetObject;
    // A missing configuration becomes an empty text. With target "A" and current "B", the suffix
    // is "(A/B)" for a degraded set and "(A)" for a restored one.
    auto const target = getValue(set.getData(), &Data::getTargetConfiguration).value_or("");
    auto const current = getValue(set.getData(), &Data::getCurrentConfiguration).value_or("");
    return {.alertClass = memoryIndication,
            .event = isRestored ? memoryRedundancyRestored : memoryRedundancyDegraded,
            .suffix = "(" + target + (isRestored ? "" : "/" + current) + ")",
            .element = set.getPath().str(),
            .trap =
                makeTrap(isRestored ? 2006 : 2005, isRestored ? 8 : 12, {{"tlvSiMemErrorIndex", 65535, ".2.2.4.14"}})};
}

} // namespace ZMV
