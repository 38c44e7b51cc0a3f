/*
 * Builds Alert objects from an event number, the affected device and a description of the change;
 * nothing is sent or stored here. Each exported function combines data for the alert itself with
 * an SNMP trap made by makeTrap. For cache, drive and enclosure events, constant tables supply the
 * trap's number, flags and status, while controller and volume events derive them in code. An
 * event without a trap still yields an alert, whose trap is then empty. Event numbers repeat
 * between the enumerations, so a number has to be looked up in the table of its own enumeration.
 */
#include "rilexAlerts.h"

#include "Properties.h"

#include <algorithm>
#include <iterator>

namespace ZMV {

namespace {

using Data = RilexControllerData;

// Type codes of the values in Alert::variables.
enum : uint16_t { text = 1, driveInterface = 4, size = 5 };

// Returns the SNMP trap for an event, or null if the table contains none.
template <class Trap, size_t count>
Trap const* findTrap(Trap const (&traps)[count], int event)
{
    // The projection compares `event` with the event member of each row, and the first match wins,
    // so a second row for the same event would never be used. The returned pointer refers to the
    // table itself and stays valid as long as the table does.
    auto const* const trap = std::ranges::find(traps, event, &Trap::event);
    return trap == std::end(traps) ? nullptr : trap;
}

// An empty value stays empty, so a missing serial number or firmware version does not turn into a
// bare prefix that looks like data.
std::string addPrefixUnlessEmpty(char const* prefix, std::string const& value)
{
    return value.empty() ? value : prefix + value;
}

// Returns, for example, "RX1 in Slot 3".
std::string describeController(AlertedController const& controller)
{
    // -1 stands for a missing slot number. Slot 0 counts as a real slot, so the test below is for
    // negative numbers: without a model and a slot, the result is "Rilex in Slot Unknown".
    auto const slot = getValue(controller.data, &Data::getPCISlotNumber).value_or(-1);
    return getValue(controller.data, &Data::getModel).value_or("Rilex") + " in Slot " +
           (slot < 0 ? "Unknown" : std::to_string(slot));
}

// Makes an alert about the controller itself, its cache or its battery. All of these alerts contain the same data.
Alert makeAlertWithControllerData(AlertedController const& controller, AlertClass const& alertClass, int event,
                                  AlertedChange const& change, std::vector<TrapVariable> const& trap)
{
    // Properties without a value become empty texts, and a missing cache size becomes "0", so the
    // alert has the same three variables whatever the controller reports.
    auto const& data = controller.data;
    auto const getText = [&](auto getter) { return getValue(data, getter).value_or(""); };
    auto const cacheSize = getValue(data, &Data::getCacheSizeInBytes).value_or(0);
    return {
        .alertClass = alertClass,
        .event = event,
        .element = change.path,
        .device = {.logicalLocation = describeController(controller),
                   .firmwareVersion = addPrefixUnlessEmpty("Rilex Controller:", getText(&Data::getFWVersion)),
                   .manufacturer = getText(&Data::getManufacturer),
                   .serialNumber = addPrefixUnlessEmpty("Rilex Controller:", getText(&Data::getControllerSerialNumber)),
                   .model = getText(&Data::getModel)},
        .variables = {{"FailureDescription", text, change.description},
                      {"CacheSizeTotal", size, std::to_string(cacheSize)},
                      {"CacheSerialNumber", text, getText(&Data::getCacheSerialNumber)}},
        .trap = trap};
}

// Converts the state of the cache to the error code in the SNMP trap. The state is the index into
// the table, so the order of the codes must follow the numbers of cacheStateEnum.
int toTrapErrorCode(cacheStateEnum state)
{
    static constexpr int codes[] = {2, 2, 15, 12, 4, 6, 9, 5, 5, 13, 10, 3, 8, 17, 2, 21, 25, 26, 27, 28, 29};
    // The unsigned type lets one comparison reject negative numbers as well as numbers past the
    // end. The table has 21 codes: state 2 gives 15, state 20 gives 29, and state 21 or higher
    // gives 1.
    auto const number = static_cast<uint32_t>(state);
    return number < std::size(codes) ? codes[number] : 1;
}

// Converts the status of a degraded volume to the status in the SNMP trap.
int toTrapStatus(RilexLogicalDiskStatusEnum status)
{
    // codes[0] is for badDriveConnection (0x8000), codes[1] for the status 0x8001, and so on.
    static constexpr int codes[] = {9, 12, 10, 11, 5, 4, 13, 14, 6, 7, 8, 16, 1, 15};
    // The subtraction is unsigned on purpose: a status below 0x8000 wraps to a huge number and
    // fails the range check. For example, 0x8002 gives index 2 and code 10, while status 0 gives
    // 0xFFFF8000 and therefore code 1.
    auto const number =
        static_cast<uint32_t>(status) - static_cast<uint32_t>(RilexLogicalDiskStatusEnum::badDriveConnection);
    return number < std::size(codes) ? codes[number] : 1;
}

// Traps for the cache and battery events. batteryOk and batteryNotCharged have no row, so
// makeCacheAlert returns alerts with an empty trap for them.
constexpr struct CacheTrap {
    int event;
    int number;
    int flags;
    int status; // 0: the trap contains neither a cache status nor an error code
} cacheTraps[] = {
    {batteryFailed, 3040, 16, 0},
    {cacheOk, 3038, 8, 3},
    {cacheTemporarilyDisabled, 3038, 12, 4},
    {cachePermanentlyDisabled, 3038, 16, 5},
};

// Trap data for a drive event. It is used both for the rows of driveTraps and for the values that
// findDriveTrap builds for degraded drives.
struct DriveTrap {
    int event;
    int number;
    int flags;
    int status;
    // If false, the trap reports failure code 0 instead of the drive's last failure reason.
    bool containsFailureReason = false;
};
// This number also controls the content of the trap: makeDriveAlert writes its `status` argument
// to the wear variable just for traps with this number.
constexpr int wearTrap = 3049;
// driveDegraded is absent because its trap depends on the status of the drive, which findDriveTrap
// handles. driveRebuilding is absent too, so its alert has an empty trap.
constexpr DriveTrap driveTraps[] = {
    {driveOk, 3046, 8, 2},
    {driveFailed, 3046, 16, 3, true},
    {drivePredictedToFail, 3046, 12, 4},
    {driveWornOut, wearTrap, 12, 8},
    {driveNotAuthenticated, 3046, 16, 9},
    {wearOk, wearTrap, 16, 4},
    {wearTwoPercentLeft, wearTrap, 16, 4},
    {wearFivePercentLeft, wearTrap, 16, 4},
    {wearFiftySixDaysLeft, wearTrap, 16, 4},
    {wearUnknown, 3046, 8, 2},
};

// Finds the trap for a drive event, or returns nullopt if there is none. The result is a copy
// rather than a pointer, because the traps for degraded drives are created here and exist in no
// table.
std::optional<DriveTrap> findDriveTrap(int event, uint32_t status)
{
    // `status` may be interpreted as a drive status in this branch alone. For wear events it holds
    // a wear status, whose numbers belong to a different enumeration.
    if (event == driveDegraded) {
        switch (RilexPhysicalDiskStatusEnum(status)) {
        case RilexPhysicalDiskStatusEnum::eraseQueued: return DriveTrap{event, 3046, 12, 7, true};
        case RilexPhysicalDiskStatusEnum::eraseInProgress: return DriveTrap{event, 3046, 12, 5, true};
        case RilexPhysicalDiskStatusEnum::eraseCompleted: return DriveTrap{event, 3046, 12, 6, true};
        // The drive gets the same flags and status as for driveOk, and no failure reason, although
        // the event is still driveDegraded.
        case RilexPhysicalDiskStatusEnum::onePathFailed: return DriveTrap{event, 3046, 8, 2};
        // Covers the other statuses that the caller reports as degraded, so driveDegraded never
        // ends up without a trap.
        default: return DriveTrap{event, 3046, 12, 1, true};
        }
    }
    auto const* const trap = findTrap(driveTraps, event);
    return trap ? std::optional(*trap) : std::nullopt;
}

// Traps for the enclosure events. Power, fan and temperature statuses are in different columns, so
// the row also selects the OID. A new RilexEnclosureEvent needs a row here, since
// makeEnclosureAlert dereferences the search result without a check.
constexpr struct EnclosureTrap {
    int event;
    int number;
    int flags;
    int status;
    char const* column; // the column number in the OID of the status
} enclosureTraps[] = {
    {powerNotRedundant, 8031, 12, 3, "11"},
    {powerRedundant, 8031, 8, 2, "11"},
    {powerRedundancyDegraded, 8031, 12, 3, "11"},
    {fansOk, 8029, 8, 2, "7"},
    {fansDegraded, 8029, 12, 5, "7"},
    {fansFailed, 8029, 16, 3, "7"},
    {temperatureOk, 8011, 8, 2, "9"},
    {temperatureWarning, 8010, 12, 3, "9"},
    {temperatureCritical, 8009, 16, 4, "9"},
};

} // namespace

// Makes an alert about the cache or the battery. Both kinds share one alert class and one table,
// and the trap stays empty if the table has no row for the event.
Alert makeCacheAlert(RilexEvent event, AlertedController const& controller, AlertedChange const& change)
{
    auto const& data = controller.data;
    std::vector<TrapVariable> variables;
    if (auto const* const trap = findTrap(cacheTraps, event)) {
        auto const index = "." + std::to_string(controller.index);
        // The trap contains the size in KiB as a 32-bit number, whereas the alert's own variable
        // contains bytes. 2 GiB, which as bytes would exceed int32_t, becomes 2097152 here. A
        // missing size is sent as 0.
        auto const kibibytes = getValue(data, &Data::getCacheSizeInBytes).value_or(0) >> 10;
        variables = makeTrap(trap->number, trap->flags,
                             {{"tlvDaCtrlrHwLocation", describeController(controller), ".3.2.2.1.1.20" + index},
                              {"tlvDaCtrlrModel", "27", ".3.2.2.1.1.2" + index},
                              {"tvlDaAccelCtrlrIndex", controller.index, ".3.2.2.2.1.1" + index},
                              {"tlvDaAccelSerialNumber", getValue(data, &Data::getCacheSerialNumber).value_or(""),
                               ".3.2.2.2.1.11" + index},
                              {"tlvDaAccelTotalMemory", static_cast<int32_t>(kibibytes), ".3.2.2.2.1.12" + index}});
        // The battery trap ends with the memory size. The cache traps get two more variables,
        // which are appended after those from makeTrap.
        if (trap->status != 0) {
            auto const state = getValue(data, &Data::getCacheState).value_or(cacheStateEnum::none);
            variables.push_back({"tvvDaAccelStatus", trap->status, ".3.2.2.2.1.2" + index});
            // cacheOk sends error code 2 whatever state the controller reports. For the other
            // events the code is looked up from the state, so 3038 tells by its error code why the
            // cache is disabled.
            variables.push_back(
                {"tlvDaAccelErrCode", event == cacheOk ? 2 : toTrapErrorCode(state), ".3.2.2.2.1.5" + index});
        }
    }
    return makeAlertWithControllerData(controller, rilexIndication, event, change, variables);
}

// Makes an alert about the status of the controller itself. Both events use trap 3015 and differ
// in flags and status, so no table is needed.
Alert makeControllerAlert(RilexControllerEvent event, AlertedController const& controller, AlertedChange const& change)
{
    auto const index = "." + std::to_string(controller.index);
    // The trap variable is a number, so a missing slot is sent as 0 here, while the alert's
    // location says "Unknown".
    auto const slot = getValue(controller.data, &Data::getPCISlotNumber).value_or(0);
    bool const isOk = event == controllerOk;
    return makeAlertWithControllerData(controller, {"ZMV_RilexCntlrIndication", 5}, event, change,
                                       makeTrap(3015, isOk ? 8 : 16,
                                                {{"tlvDaCtrlrSlot", slot, ".3.2.2.1.1.5" + index},
                                                 {"tlvDaCtrlrBoardStatus", isOk ? 2 : 3, ".3.2.2.1.1.10" + index}}));
}

// Makes an alert about a volume. The status in the trap comes from `event` and, for a degraded
// volume, from volume.getStatus(), so `volume` must be in its new state. The two lists of statuses
// are just copied to the alert.
Alert makeVolumeAlert(RilexVolumeEvent event, AlertedController const& controller, RilexLogicalDisk const& volume,
                      std::vector<uint16_t> const& previousStatuses, std::vector<uint16_t> const& newStatuses,
                      AlertedChange const& change)
{
    // The number shown to users and used in the OIDs is one higher than the controller's own
    // number. Volume 0 of controller 1 is called "Logical Volume 1", and its OIDs end in ".1.1".
    auto const number = volume.getLogicalVolumeNumber() + 1;
    auto const location = "Logical Volume " + std::to_string(number) + " (" +
                          RilexLogicalDisk::toleranceToStr(volume.getTolerance()) + ")";
    auto const index = "." + std::to_string(controller.index);
    auto const volumeIndex = index + "." + std::to_string(number);
    auto const flags = event == volumeOk ? 8 : event == volumeFailed ? 16 : 12;
    // toTrapStatus is needed for degraded volumes alone; volumeOk and volumeFailed have fixed
    // codes that do not depend on the detailed status.
    auto const status = event == volumeOk ? 2 : event == volumeFailed ? 3 : toTrapStatus(volume.getStatus());
    return {.alertClass = {"ZMV_RilexStorageVolumeIndication", 7},
            .event = event,
            .element = change.path,
            .device = {.logicalLocation = location, .status = newStatuses, .previousStatus = previousStatuses},
            .variables = {{"FailureDescription", text, change.description}},
            .trap = makeTrap(3034, flags,
                             {{"tlvDaCtrlrHwLocation", location, ".3.2.2.1.1.20" + index},
                              {"tlvDaLogDrvCtlrIndex", controller.index, ".3.2.3.1.1.1" + volumeIndex},
                              {"tvlDaLogDrvIndex", number, ".3.2.3.1.1.2" + volumeIndex},
                              {"tlvDaLogDrvStatus", status, ".3.2.3.1.1.4" + volumeIndex}})};
}

// Makes an alert about a drive or its wear. `event` and `status` must belong together, because
// findDriveTrap and the wear variable interpret `status` according to the event.
Alert makeDriveAlert(RilexDriveEvent event, AlertedController const& controller, RilexPhysicalDisk const& drive,
                     uint32_t status, AlertedChange const& change)
{
    auto const location = "Physical Volume " + pathsToUserStr(drive.getPaths(), drive.getBay());
    auto const controllerLocation = describeController(controller);
    auto const reason = drive.getLastFailureReason();
    // A serial number containing "NoSerialNum" is a placeholder. It is left out of the alert's
    // device data, but the trap contains the drive's text unchanged.
    bool const hasSerialNumber = drive.getSerialNumber().find("NoSerialNum") == std::string::npos;

    std::vector<TrapVariable> variables;
    if (auto const trap = findDriveTrap(event, status)) {
        auto const box = drive.getEnclosureBoxNumber();
        // Packs box and bay into one number, with the box in the upper 16 bits: box 2, bay 5 gives
        // 131072 + 5 = 131077. The bay must stay below 65536, or drives in different boxes could
        // get the same index. Shifting as unsigned avoids overflow of a signed number.
        auto const driveIndex = static_cast<int32_t>((static_cast<uint32_t>(box) << 16) + drive.getBay());
        auto const index = "." + std::to_string(controller.index);
        // Appends column, controller and drive to the table's OID. For controller 1 and the drive
        // index 131077, oid("37") returns ".3.2.5.1.1.37.1.131077".
        auto const oid = [&](char const* column) {
            return std::string(".3.2.5.1.1.") + column + index + "." + std::to_string(driveIndex);
        };
        auto const type = drive.getInterface() == RilexPhysicalDiskInterfaceEnum::SATA  ? 3
                          : drive.getInterface() == RilexPhysicalDiskInterfaceEnum::SAS ? 4
                                                                                        : 1;
        // Decides whether `status` is sent as a wear status. In other traps the wear variable is
        // still present, but with value 0 and "-1" in place of its OID.
        bool const isAboutWear = trap->number == wearTrap;
        variables = makeTrap(
            trap->number, trap->flags,
            {{"tlvDaCntlrHwLocation", controllerLocation, ".3.2.2.1.1.20" + index},
             {"tlvDaPhyDrvCntlrIndex", controller.index, oid("1")},
             {"tlvDaPhyDrvIndex", driveIndex, oid("2")},
             {"tlvDaPhyDrvLocationString", location, oid("64")},
             {"tlvDaPhyDrvType", type, oid("60")},
             {"tlvDaPhyDrvModel", drive.getModel(), oid("3")},
             {"tlvDaPhyDrvFWRev", drive.getFirmWareRevision(), oid("4")},
             {"tlvDaPhyDrvSerialNum", drive.getSerialNumber(), oid("51")},
             {"tlvDaPhyDrvFailureCode", trap->containsFailureReason ? static_cast<int32_t>(reason) : 0, oid("55")},
             {"tlvDaPhyDrvStatus", trap->status, oid("37")},
             {"tlvDaPhyDrvBusNumber", box, oid("50")},
             {"tlvDaPhyDrvSSDWearStatus", isAboutWear ? static_cast<int32_t>(status) : 0,
              isAboutWear ? oid("73") : "-1"}});
    }
    // The alert is returned even if no trap was found. LastFailureDescription contains the text
    // for the last failure reason for every event, including those whose trap sends failure code
    // 0. DriveInterface is the number of the enumerator, not the type code computed for the trap.
    return {
        .alertClass = {"ZMV_RilexDiskDriveIndication", 15},
        .event = event,
        .element = change.path,
        .device = {.logicalLocation = location,
                   .physicalLocation = std::to_string(drive.getBay()),
                   .controllerLocation = controllerLocation,
                   .firmwareVersion = addPrefixUnlessEmpty("Rilex Physical Drive:", drive.getFirmWareRevision()),
                   .serialNumber =
                       hasSerialNumber ? addPrefixUnlessEmpty("Rilex Physical Disk:", drive.getSerialNumber()) : "",
                   .model = drive.getModel()},
        .variables = {{"FailureDescription", text, change.description},
                      {"DriveInterface", driveInterface, std::to_string(static_cast<uint16_t>(drive.getInterface()))},
                      {"LastFailureDescription", text, RilexPhysicalDisk::diskLastFailureReasonToStr(reason)}},
        .trap = variables};
}

// Makes an alert about the power supplies, fans or temperature of an enclosure. Unlike the other
// functions it takes just a path, since these alerts have no FailureDescription.
Alert makeEnclosureAlert(RilexEnclosureEvent event, AlertedController const& controller,
                         RilexEnclosure const& enclosure, std::string const& path)
{
    auto const location = pathsToUserStr(enclosure.getPaths(), -1);
    auto const& trap = *findTrap(enclosureTraps, event); // never null, because the table contains all enclosure events
    // The OIDs and the box variable use the box number plus one, so box number 0 is sent as 1.
    auto const box = static_cast<int32_t>(enclosure.getEnclosureBoxNumber()) + 1;
    auto const oid = [&](char const* column) {
        // For example, the fan column "7" for controller 1 and `box` 1 gives ".8.2.1.1.7.1.1".
        return std::string(".8.2.1.1.") + column + "." + std::to_string(controller.index) + "." + std::to_string(box);
    };
    Alert alert = {.alertClass = {"ZMV_RilexStorageEnclosureIndication", 11},
                   .event = event,
                   .element = path,
                   .device = {.logicalLocation = location,
                              .serialNumber = addPrefixUnlessEmpty("Rilex Enclosure:", enclosure.getSerialNumber()),
                              .model = enclosure.getModel()}};
    // Relies on the temperature events having the highest numbers in RilexEnclosureEvent (7 to 9).
    // An event of another kind added after them would wrongly take this branch.
    if (event >= temperatureOk) {
        // Temperature alerts have their own alert class, and their trap contains nothing but the
        // status. The device data set above is kept.
        alert.alertClass = {"ZMV_RilexStorageEnclosureTempIndication", 4};
        alert.trap = makeTrap(trap.number, trap.flags, {{"tlvVZEncTempTrapStatus", trap.status, oid(trap.column)}});
        return alert;
    }
    // Power and fan events share this list of variables. They use the same variable name for the
    // status, so its OID tells them apart: column "11" for power, "7" for fans.
    alert.trap = makeTrap(trap.number, trap.flags,
                          {{"tlvSsBoxCntlrHwLocation", describeController(controller), oid("18")},
                           {"tlvSsBoxCntlrIndex", controller.index, oid("1")},
                           {"tlvSsBoxBusIndex", box, oid("2")},
                           {"tlvSsBoxVendor", enclosure.getManufacturer(), oid("6")},
                           {"tlvSsBoxModel", enclosure.getModel(), oid("4")},
                           {"tlvSsBoxSerialNumber", enclosure.getSerialNumber(), oid("17")},
                           {"tlvSsBoxFanorPowerSupplyStatus", trap.status, oid(trap.column)},
                           {"tlvSsBoxLocationString", location, oid("23")}});
    return alert;
}

} // namespace ZMV
