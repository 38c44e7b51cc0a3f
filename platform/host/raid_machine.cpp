// The RAID controllers of the simulated server.
#include "raid.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>

using machine::Json;
using machine::Machine;

namespace host {

namespace {

// Bus and device are hexadecimal with at least two digits: bus 10, device 0 and function 1 give
// "0a:00.1". The keys below "/raid" must have the same form, or the requests to a controller don't
// find it.
std::string formatPciAddress(pcidev_t const& address)
{
    char text[32];
    std::snprintf(text, sizeof text, "%02x:%02x.%d", address.bus, address.device, address.function);
    return text;
}

std::string getControllerPointer(pcidev_t const& address)
{
    return machine::appendToPointer("/raid", formatPciAddress(address));
}

// Simulates a request to a controller by calling work(fields) with the fields of the controller. Returns ENODEV if
// there is no such controller.
template <class Work>
int simulateRequest(char const* name, pcidev_t const& address, Work const& work)
{
    // The fields are read again for each request, so changes to the simulated server take effect
    // at the next call. The result of work() is ignored; it can report a problem only by an
    // exception. If the controller is missing, work() isn't called, and the caller's output
    // variables keep their values.
    return machine::simulateOperation(name, formatPciAddress(address), [&] {
        auto const fields = Machine::current().getField(getControllerPointer(address));
        if (fields.is_null())
            return ENODEV;
        work(fields);
        return 0;
    });
}

// Converts a field to the type of the variable that receives it. Numeric variables also accept
// fields that aren't JSON numbers, as far as machine::toNumber() can convert them. Other types,
// such as strings and vectors, must match the JSON type, or get() throws an exception.
template <class Value>
Value convertField(Json const& field)
{
    // bool is an arithmetic type, too. JSON's true and false aren't numbers, so they also go
    // through toNumber().
    if constexpr (std::is_arithmetic_v<Value>) {
        if (!field.is_number())
            return static_cast<Value>(machine::toNumber(field));
    }
    return field.get<Value>();
}

// Must be declared before the template. Otherwise the last call, which has only `fields` left,
// wouldn't find this overload.
void readFields(Json const&) {} // ends the recursion of the function template

// Copies fields to variables. The arguments after `fields` are pairs of a field name and a variable. If a field is
// missing, the variable keeps its value.
template <class Value, class... More>
void readFields(Json const& fields, char const* name, Value& value, More&&... more)
{
    // A field that is present but null doesn't count as missing. It is converted like any other
    // value.
    if (fields.contains(name))
        value = convertField<Value>(fields.at(name));
    // Each call handles one pair and passes on the rest. Forwarding keeps the variables as
    // references, so the caller's records are changed and not copies. A name without a variable
    // doesn't compile, because no overload accepts it.
    readFields(fields, std::forward<More>(more)...);
}

// Calls work(name, value) for each member of the object in the given field. Does nothing if the field is missing.
template <class Work>
void forEachMember(Json const& fields, char const* name, Work work)
{
    // value() returns a copy. It needs a name here, because items() only refers to it, and a
    // temporary object could be destroyed before the loop runs.
    auto const members = fields.value(name, Json::object());
    for (auto const& [memberName, member] : members.items())
        work(memberName, member);
}

// Converts the field "paths" of a drive or an enclosure. Each path is either an object with its own fields, or only the
// name of a port. If a path has no field "box", its box number is defaultBox.
std::vector<RaidPath> toPaths(Json const& fields, int32_t defaultBox)
{
    std::vector<RaidPath> paths;
    for (auto const& field : fields.value("paths", Json::array())) {
        auto& path = paths.emplace_back();
        // Set before the fields are read, so that a "box" in the path replaces it.
        path.box = defaultBox;
        // The short form "1I" gives a path with port "1I", the default box and the default status
        // of RaidPath.
        if (field.is_string())
            path.port = field.get<std::string>();
        else
            readFields(field, "port", path.port, "box", path.box, "status", path.status);
    }
    return paths;
}

RaidController toController(Json const& fields)
{
    // The record starts with the defaults from raid.h, which describe a healthy device. A
    // description therefore needs to contain only the fields that differ, and an empty object
    // gives a healthy controller.
    RaidController c;
    readFields(fields, "serialNumber", c.serialNumber, "fwVersion", c.fwVersion, "status", c.status,
               "operationalStatus", c.operationalStatus, "vtnSupportedType", c.vtnSupportedType, "rebuildPriority",
               c.rebuildPriority, "expandPriority", c.expandPriority, "numberOfSCSIBuses", c.numberOfSCSIBuses,
               "controllerTemperature", c.controllerTemperature);
    readFields(fields, "cacheBoardPresent", c.cacheBoardPresent, "cacheSerialNumber", c.cacheSerialNumber,
               "cacheStatus", c.cacheStatus, "cacheState", c.cacheState, "readCacheStatus", c.readCacheStatus,
               "cacheSizeInBytes", c.cacheSizeInBytes, "cacheSizeTotal", c.cacheSizeTotal, "splitReadSize",
               c.splitReadSize, "splitWriteSize", c.splitWriteSize, "splitCacheSupported", c.splitCacheSupported,
               "cacheReadPercent", c.cacheReadPercent, "cacheWritePercent", c.cacheWritePercent,
               "cacheParityReadErrors", c.cacheParityReadErrors, "cacheParityWriteErrors", c.cacheParityWriteErrors,
               "cacheModuleTemperature", c.cacheModuleTemperature);
    readFields(fields, "cacheHasBattery", c.cacheHasBattery, "batteryStatus", c.batteryStatus, "cacheBackupPowerSource",
               c.cacheBackupPowerSource, "superCapTemperature", c.superCapTemperature);
    return c;
}

// Sets the fields of a drive that depend on the volumes: `configured`, `spare` and `isActiveSpare`.
void setFieldsFromVolumes(RaidDrive& drive, Json const& volumes)
{
    // The flags are combined with |= because a drive can occur in several volumes. A later volume
    // that doesn't use the drive must not reset them.
    for (auto const& volume : volumes) {
        drive.configured |= std::ranges::count(volume.value("data", std::vector<int32_t>()), drive.id) > 0;
        auto const spares = volume.value("spares", Json::object());
        // The keys of "spares" are the ids of the spare drives, and the values are the ids of the
        // drives they replace, or null. With {"3": null, "4": 1}, drives 3 and 4 are both spares,
        // but only drive 4 is active.
        if (auto const spare = spares.find(std::to_string(drive.id)); spare != spares.end()) {
            drive.spare = true;
            drive.isActiveSpare |= !spare->is_null();
        }
    }
}

RaidDrive toDrive(std::string const& id, Json const& fields, Json const& volumes)
{
    RaidDrive d;
    d.id = std::stoi(id);
    // Needs the id, and must run before remainingBlocks is derived from the flags.
    setFieldsFromVolumes(d, volumes);
    // These fields are read first because other defaults depend on them. The calls of readFields()
    // further down can then replace the derived values.
    readFields(fields, "box", d.box, "bay", d.bay, "totalBlocks", d.totalBlocks);
    d.enclosureBoxNumber = d.box;
    // With 1000 blocks in total, an unused drive has 1000 remaining blocks, and a drive with data
    // or a spare has 0. A description can set "remainingBlocks" for a drive that is only partly
    // used.
    d.remainingBlocks = d.configured || d.spare ? 0 : d.totalBlocks;
    // The default box of the paths is the box shown to users, even if the description sets another
    // "enclosureBoxNumber" below.
    d.paths = toPaths(fields, d.box);
    readFields(fields, "serialNumber", d.serialNumber, "model", d.model, "manufacturer", d.manufacturer,
               "firmWareRevision", d.firmWareRevision, "enclosureBoxNumber", d.enclosureBoxNumber, "status", d.status,
               "lastFailureReason", d.lastFailureReason, "isHotSwappable", d.isHotSwappable, "blockSize", d.blockSize,
               "remainingBlocks", d.remainingBlocks);
    readFields(fields, "interface", d.interface, "placement", d.placement, "driveRotationalSpeed",
               d.driveRotationalSpeed, "negotiatedWidth", d.negotiatedWidth, "negotiatedSpeed", d.negotiatedSpeed,
               "supportsGasGauge", d.supportsGasGauge, "wearValue", d.wearValue, "totalPowerOnHours",
               d.totalPowerOnHours, "wornOut", d.wornOut);
    // The statistics are converted as a whole map, so their values don't go through toNumber() and
    // must not be strings.
    readFields(fields, "tallowCarrierAuthStatus", d.tallowCarrierAuthStatus, "tallowCarrierAppFWRev",
               d.tallowCarrierAppFWRev, "tallowCarrierBootLoaderFWRev", d.tallowCarrierBootLoaderFWRev, "statistics",
               d.statistics);
    return d;
}

RaidVolume toVolume(int32_t position, std::string const& serialNumber, Json const& fields, Json const& drives)
{
    RaidVolume v;
    // The key of the volume and its position in the list are only defaults. The fields
    // "serialNumber" and "logicalVolumeNumber" replace them.
    v.serialNumber = serialNumber;
    v.logicalVolumeNumber = position;
    // Here {"3": null, "4": 1} gives the spares {3, -1} and {4, 1}, where -1 means that the spare
    // is not in use.
    forEachMember(fields, "spares", [&](std::string const& id, Json const& replaced) {
        v.spares.push_back({std::stoi(id), replaced.is_null() ? -1 : replaced.get<int32_t>()});
        // A spare is available only if it replaces no drive and the controller still has a drive
        // with this id. A spare that is listed but has been removed doesn't count.
        v.atLeastOneSpareAvailable |= replaced.is_null() && drives.contains(id);
    });
    // Must come before the loop below, which needs v.data.
    readFields(fields, "serialNumber", v.serialNumber, "logicalVolumeNumber", v.logicalVolumeNumber, "driveLabel",
               v.driveLabel, "osName", v.osName, "status", v.status, "tolerance", v.tolerance, "data", v.data,
               "atLeastOneSpareAvailable", v.atLeastOneSpareAvailable, "percentComplete", v.percentComplete,
               "deleteable", v.deleteable);
    // By default, a volume occupies its data drives completely: two drives with 1000 blocks each
    // give 2 * 1000 * 512 = 1024000 bytes. Missing drives count as 0. The type of 0ULL matters,
    // because value() returns the type of its default, and an int would be too small for the block
    // counts of large drives.
    for (auto const id : v.data)
        v.consumedPhysicalBytes += drives.value(std::to_string(id), Json::object()).value("totalBlocks", 0ULL) * 512;
    // Runs after the sum, so that an explicit "consumedPhysicalBytes" replaces it.
    readFields(fields, "blockSize", v.blockSize, "totalBlocks", v.totalBlocks, "stripeBlocks", v.stripeBlocks,
               "consumedPhysicalBytes", v.consumedPhysicalBytes, "logicalVolumeType", v.logicalVolumeType, "relatedLUN",
               v.relatedLUN, "cacheVolumeCacheState", v.cacheVolumeCacheState, "acceleratorStatus",
               v.acceleratorStatus);
    return v;
}

RaidEnclosure toEnclosure(std::string const& box, Json const& fields)
{
    RaidEnclosure e;
    // The key is the number by which the controller lists the enclosure, and no field can change
    // it. Only boxNumber, which the enclosure itself reports, can differ.
    e.enclosureBoxNumber = std::stoul(box);
    e.boxNumber = e.enclosureBoxNumber;
    e.paths = toPaths(fields, std::stoi(box));
    readFields(fields, "boxNumber", e.boxNumber, "serialNumber", e.serialNumber, "model", e.model, "manufacturer",
               e.manufacturer, "fwVersion", e.fwVersion, "fanStatus", e.fanStatus, "powerSupplyStatus",
               e.powerSupplyStatus, "tempSensorStatus", e.tempSensorStatus, "driveBays", e.driveBays, "backplaneSpeed",
               e.backplaneSpeed, "duplexLocation", e.duplexLocation);
    return e;
}

RaidLicense toLicense(Json const& fields)
{
    RaidLicense l;
    readFields(fields, "name", l.name, "identityInfoType", l.identityInfoType, "identityInfoValue", l.identityInfoValue,
               "version", l.version, "status", l.status, "licenseType", l.licenseType);
    // A day is required in full: "2012-05-17" gives 2012, 5 and 17, but "2012-05" gives only two
    // numbers and is rejected. Leading zeros are harmless, because %d always reads decimal
    // numbers.
    auto const date = fields.value("installDate", "2012-01-01");
    if (std::sscanf(date.c_str(), "%d-%d-%d", &l.installYear, &l.installMonth, &l.installDay) != 3)
        throw machine::MachineError(date + " is not a day such as \"2012-05-17\"");
    return l;
}

} // namespace

int findRaidControllers(std::vector<RaidBoard>& boards)
{
    return machine::simulateOperation("findRaidControllers", "", [&] {
        boards.clear();
        // If there are no controllers, the loop does nothing, and the result is an empty list
        // without an error.
        auto const controllers = Machine::current().getField("/raid");
        // The keys are the PCI addresses. The default of "board" is a Json value, so that
        // convertField() receives the field unchanged and can also convert one that isn't a
        // number.
        for (auto const& [address, fields] : controllers.items())
            boards.push_back({convertField<uint32_t>(fields.value("board", Json(1))), machine::toPciAddress(address)});
        return 0;
    });
}

int readRaidController(pcidev_t const& address, RaidController& controller)
{
    // Replaces the whole record, so no values of an earlier request remain.
    return simulateRequest("readRaidController", address,
                           [&](Json const& fields) { controller = toController(fields); });
}

int readRaidDrives(pcidev_t const& address, std::vector<RaidDrive>& drives)
{
    return simulateRequest("readRaidDrives", address, [&](Json const& controller) {
        // Cleared only after the controller has been found. With ENODEV, the caller's list stays
        // as it was.
        drives.clear();
        // The volumes are passed along because they, not the drives, determine which drives
        // contain data or are spares.
        forEachMember(controller, "drives", [&](std::string const& id, Json const& fields) {
            drives.push_back(toDrive(id, fields, controller.value("volumes", Json::object())));
        });
    });
}

int readRaidVolumes(pcidev_t const& address, std::vector<RaidVolume>& volumes)
{
    return simulateRequest("readRaidVolumes", address, [&](Json const& controller) {
        volumes.clear();
        forEachMember(controller, "volumes", [&](std::string const& serialNumber, Json const& fields) {
            // The size before the insertion numbers the volumes 0, 1, 2 and so on.
            auto const position = static_cast<int32_t>(volumes.size());
            volumes.push_back(toVolume(position, serialNumber, fields, controller.value("drives", Json::object())));
        });
    });
}

int readRaidEnclosures(pcidev_t const& address, std::vector<RaidEnclosure>& enclosures)
{
    return simulateRequest("readRaidEnclosures", address, [&](Json const& controller) {
        enclosures.clear();
        // The keys are box numbers. They must be numeric, because toEnclosure() converts them.
        forEachMember(controller, "enclosures", [&](std::string const& box, Json const& fields) {
            enclosures.push_back(toEnclosure(box, fields));
        });
    });
}

int readRaidLicenses(pcidev_t const& address, std::vector<RaidLicense>& licenses)
{
    return simulateRequest("readRaidLicenses", address, [&](Json const& controller) {
        licenses.clear();
        // Unlike drives, volumes and enclosures, licences are an array, because they have no key
        // that identifies them.
        for (auto const& fields : controller.value("licenses", Json::array()))
            licenses.push_back(toLicense(fields));
    });
}

int stopRaidBlinking(pcidev_t const& address)
{
    return simulateRequest("stopRaidBlinking", address, [&](Json const&) {
        // The empty object replaces the entries of all drives, whichever call has added them.
        Machine::current().setField(getControllerPointer(address) + "/blinking", Json::object());
    });
}

int startRaidBlinking(pcidev_t const& address, RaidDriveSet const& drives, uint32_t tenthsOfSeconds)
{
    return simulateRequest("startRaidBlinking", address, [&](Json const& controller) {
        // Starts with the drives that are already blinking, so a new request adds to them. If
        // drive 3 is blinking and only drive 5 is requested, both blink afterwards. A drive that
        // is requested again gets the new time.
        auto blinking = controller.value("blinking", Json::object());
        // The position of a bit is the drive id, written as text like the keys of "drives". Bits 3
        // and 5 with a time of 600 add {"3": 600, "5": 600}, which is 60 seconds for each.
        for (size_t id = 0; id < drives.size(); ++id)
            if (drives[id])
                blinking[std::to_string(id)] = tenthsOfSeconds;
        Machine::current().setField(getControllerPointer(address) + "/blinking", blinking);
    });
}

} // namespace host
