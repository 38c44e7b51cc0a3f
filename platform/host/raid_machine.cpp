// The RAID controllers of the simulated server.
#include "raid.h"

#include <StandIn.h>

#include <algorithm>
#include <cerrno>

using machine::Json;
using machine::Machine;

namespace host {

namespace {

std::string textOf(pcidev_t const& address)
{
    char text[32];
    std::snprintf(text, sizeof text, "%02x:%02x.%d", address.bus, address.device, address.function);
    return text;
}

std::string pointerTo(pcidev_t const& address)
{
    return machine::memberOf("/raid", textOf(address));
}

// Has the work done with the controller's facts, if it is there.
template <class Work>
int request(char const* name, pcidev_t const& address, Work const& work)
{
    return machine::perform(name, textOf(address), [&] {
        auto const facts = Machine::current().get(pointerTo(address));
        if (facts.is_null())
            return ENODEV;
        work(facts);
        return 0;
    });
}

template <class Field>
Field toField(Json const& fact)
{
    if constexpr (std::is_arithmetic_v<Field>) {
        if (!fact.is_number())
            return static_cast<Field>(machine::toNumber(fact));
    }
    return fact.get<Field>();
}

void read(Json const&) {}

// Fields by name; one whose fact is missing keeps its value.
template <class Field, class... More>
void read(Json const& facts, char const* name, Field& field, More&&... more)
{
    if (facts.contains(name))
        field = toField<Field>(facts.at(name));
    read(facts, std::forward<More>(more)...);
}

// Hands over the members of one of the facts, each with its name.
template <class Work>
void forEach(Json const& facts, char const* name, Work work)
{
    auto const members = facts.value(name, Json::object());
    for (auto const& [key, member] : members.items())
        work(key, member);
}

// A path is told by its port only while there is nothing else to tell.
std::vector<RaidPath> toPaths(Json const& facts, int32_t box)
{
    std::vector<RaidPath> paths;
    for (auto const& fact : facts.value("paths", Json::array())) {
        auto& path = paths.emplace_back();
        path.box = box;
        if (fact.is_string())
            path.port = fact.get<std::string>();
        else
            read(fact, "port", path.port, "box", path.box, "status", path.status);
    }
    return paths;
}

RaidController toController(Json const& facts)
{
    RaidController c;
    read(facts, "serialNumber", c.serialNumber, "fwVersion", c.fwVersion, "status", c.status, "operationalStatus",
         c.operationalStatus, "vtnSupportedType", c.vtnSupportedType, "rebuildPriority", c.rebuildPriority,
         "expandPriority", c.expandPriority, "numberOfSCSIBuses", c.numberOfSCSIBuses, "controllerTemperature",
         c.controllerTemperature);
    read(facts, "cacheBoardPresent", c.cacheBoardPresent, "cacheSerialNumber", c.cacheSerialNumber, "cacheStatus",
         c.cacheStatus, "cacheState", c.cacheState, "readCacheStatus", c.readCacheStatus, "cacheSizeInBytes",
         c.cacheSizeInBytes, "cacheSizeTotal", c.cacheSizeTotal, "splitReadSize", c.splitReadSize, "splitWriteSize",
         c.splitWriteSize, "splitCacheSupported", c.splitCacheSupported, "cacheReadPercent", c.cacheReadPercent,
         "cacheWritePercent", c.cacheWritePercent, "cacheParityReadErrors", c.cacheParityReadErrors,
         "cacheParityWriteErrors", c.cacheParityWriteErrors, "cacheModuleTemperature", c.cacheModuleTemperature);
    read(facts, "cacheHasBattery", c.cacheHasBattery, "batteryStatus", c.batteryStatus, "cacheBackupPowerSource",
         c.cacheBackupPowerSource, "superCapTemperature", c.superCapTemperature);
    return c;
}

// The volumes tell what a drive is there for.
void addUse(RaidDrive& drive, Json const& volumes)
{
    for (auto const& volume : volumes) {
        drive.configured |= std::ranges::count(volume.value("data", std::vector<int32_t>()), drive.id) > 0;
        auto const spares = volume.value("spares", Json::object());
        if (auto const spare = spares.find(std::to_string(drive.id)); spare != spares.end()) {
            drive.spare = true;
            drive.isActiveSpare |= !spare->is_null();
        }
    }
}

RaidDrive toDrive(std::string const& id, Json const& facts, Json const& volumes)
{
    RaidDrive d;
    d.id = std::stoi(id);
    addUse(d, volumes);
    read(facts, "box", d.box, "bay", d.bay, "totalBlocks", d.totalBlocks);
    d.enclosureBoxNumber = d.box;
    d.remainingBlocks = d.configured || d.spare ? 0 : d.totalBlocks;
    d.paths = toPaths(facts, d.box);
    read(facts, "serialNumber", d.serialNumber, "model", d.model, "manufacturer", d.manufacturer, "firmWareRevision",
         d.firmWareRevision, "enclosureBoxNumber", d.enclosureBoxNumber, "status", d.status, "lastFailureReason",
         d.lastFailureReason, "isHotSwappable", d.isHotSwappable, "blockSize", d.blockSize, "remainingBlocks",
         d.remainingBlocks);
    read(facts, "interface", d.interface, "placement", d.placement, "driveRotationalSpeed", d.driveRotationalSpeed,
         "negotiatedWidth", d.negotiatedWidth, "negotiatedSpeed", d.negotiatedSpeed, "supportsGasGauge",
         d.supportsGasGauge, "wearValue", d.wearValue, "totalPowerOnHours", d.totalPowerOnHours, "wornOut", d.wornOut);
    read(facts, "tallowCarrierAuthStatus", d.tallowCarrierAuthStatus, "tallowCarrierAppFWRev", d.tallowCarrierAppFWRev,
         "tallowCarrierBootLoaderFWRev", d.tallowCarrierBootLoaderFWRev, "statistics", d.statistics);
    return d;
}

RaidVolume toVolume(int32_t position, std::string const& serialNumber, Json const& facts, Json const& drives)
{
    RaidVolume v;
    v.serialNumber = serialNumber;
    v.logicalVolumeNumber = position;
    forEach(facts, "spares", [&](std::string const& id, Json const& replaced) {
        v.spares.push_back({std::stoi(id), replaced.is_null() ? -1 : replaced.get<int32_t>()});
        v.atLeastOneSpareAvailable |= replaced.is_null() && drives.contains(id);
    });
    read(facts, "serialNumber", v.serialNumber, "logicalVolumeNumber", v.logicalVolumeNumber, "driveLabel",
         v.driveLabel, "osName", v.osName, "status", v.status, "tolerance", v.tolerance, "data", v.data,
         "atLeastOneSpareAvailable", v.atLeastOneSpareAvailable, "percentComplete", v.percentComplete, "deleteable",
         v.deleteable);
    for (auto const id : v.data)
        v.consumedPhysicalBytes += drives.value(std::to_string(id), Json::object()).value("totalBlocks", 0ULL) * 512;
    read(facts, "blockSize", v.blockSize, "totalBlocks", v.totalBlocks, "stripeBlocks", v.stripeBlocks,
         "consumedPhysicalBytes", v.consumedPhysicalBytes, "logicalVolumeType", v.logicalVolumeType, "relatedLUN",
         v.relatedLUN, "cacheVolumeCacheState", v.cacheVolumeCacheState, "acceleratorStatus", v.acceleratorStatus);
    return v;
}

RaidEnclosure toEnclosure(std::string const& box, Json const& facts)
{
    RaidEnclosure e;
    e.enclosureBoxNumber = std::stoul(box);
    e.boxNumber = e.enclosureBoxNumber;
    e.paths = toPaths(facts, std::stoi(box));
    read(facts, "boxNumber", e.boxNumber, "serialNumber", e.serialNumber, "model", e.model, "manufacturer",
         e.manufacturer, "fwVersion", e.fwVersion, "fanStatus", e.fanStatus, "powerSupplyStatus", e.powerSupplyStatus,
         "tempSensorStatus", e.tempSensorStatus, "driveBays", e.driveBays, "backplaneSpeed", e.backplaneSpeed,
         "duplexLocation", e.duplexLocation);
    return e;
}

RaidLicense toLicense(Json const& facts)
{
    RaidLicense l;
    read(facts, "name", l.name, "identityInfoType", l.identityInfoType, "identityInfoValue", l.identityInfoValue,
         "version", l.version, "status", l.status, "licenseType", l.licenseType);
    auto const date = facts.value("installDate", "2012-01-01");
    if (std::sscanf(date.c_str(), "%d-%d-%d", &l.installYear, &l.installMonth, &l.installDay) != 3)
        throw machine::MachineError(date + " is not a day such as \"2012-05-17\"");
    return l;
}

} // namespace

int findRaidControllers(std::vector<RaidBoard>& boards)
{
    return machine::perform("findRaidControllers", "", [&] {
        boards.clear();
        auto const controllers = Machine::current().get("/raid");
        for (auto const& [address, facts] : controllers.items())
            boards.push_back({toField<uint32_t>(facts.value("board", Json(1))), machine::toPciDevice(address)});
        return 0;
    });
}

int readRaidController(pcidev_t const& address, RaidController& controller)
{
    return request("readRaidController", address, [&](Json const& facts) { controller = toController(facts); });
}

int readRaidDrives(pcidev_t const& address, std::vector<RaidDrive>& drives)
{
    return request("readRaidDrives", address, [&](Json const& controller) {
        drives.clear();
        forEach(controller, "drives", [&](std::string const& id, Json const& facts) {
            drives.push_back(toDrive(id, facts, controller.value("volumes", Json::object())));
        });
    });
}

int readRaidVolumes(pcidev_t const& address, std::vector<RaidVolume>& volumes)
{
    return request("readRaidVolumes", address, [&](Json const& controller) {
        volumes.clear();
        forEach(controller, "volumes", [&](std::string const& serialNumber, Json const& facts) {
            auto const position = static_cast<int32_t>(volumes.size());
            volumes.push_back(toVolume(position, serialNumber, facts, controller.value("drives", Json::object())));
        });
    });
}

int readRaidEnclosures(pcidev_t const& address, std::vector<RaidEnclosure>& enclosures)
{
    return request("readRaidEnclosures", address, [&](Json const& controller) {
        enclosures.clear();
        forEach(controller, "enclosures",
                [&](std::string const& box, Json const& facts) { enclosures.push_back(toEnclosure(box, facts)); });
    });
}

int readRaidLicenses(pcidev_t const& address, std::vector<RaidLicense>& licenses)
{
    return request("readRaidLicenses", address, [&](Json const& controller) {
        licenses.clear();
        for (auto const& facts : controller.value("licenses", Json::array()))
            licenses.push_back(toLicense(facts));
    });
}

int stopRaidBlinking(pcidev_t const& address)
{
    return request("stopRaidBlinking", address,
                   [&](Json const&) { Machine::current().set(pointerTo(address) + "/blinking", Json::object()); });
}

int startRaidBlinking(pcidev_t const& address, RaidDriveMap const& drives, uint32_t tenthsOfSeconds)
{
    return request("startRaidBlinking", address, [&](Json const& controller) {
        auto blinking = controller.value("blinking", Json::object());
        for (size_t id = 0; id < drives.size(); ++id)
            if (drives[id])
                blinking[std::to_string(id)] = tenthsOfSeconds;
        Machine::current().set(pointerTo(address) + "/blinking", blinking);
    });
}

} // namespace host
