// The SAS controllers of the simulated server.
#include "sas.h"

#include <HexText.h>
#include <ScsiResponses.h>
#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <set>

using machine::getNumber;
using machine::Json;
using machine::Machine;
using machine::ScsiType;

namespace host {

namespace {

using Names = std::set<std::string>;

// Describes a field of a controller, such as "drives". This field contains all devices of one type.
struct DeviceList {
    char const* name;
    ScsiType type;
    Names additionalFields; // fields that these devices have in addition to commonFields
};
DeviceList const deviceLists[] = {
    {"enclosures", ScsiType::enclosure, {"bays", "fans", "powerSupplies", "temperatures"}},
    {"drives",
     ScsiType::disk,
     {"enclosure", "bay", "sata", "megabytes", "blockSize", "rpm", "wear", "carrier", "failed", "failurePredicted"}},
    {"tapes", ScsiType::tape, {"failed", "failurePredicted"}},
};
Names const commonFields = {"attached", "address",  "port",         "external",    "vendor",
                            "product",  "revision", "serialNumber", "osDeviceName"};

struct Device {
    ScsiType type;
    Json fields;
};

// Throws MachineError if the name of a field is in neither of the two sets. Without this check, a field that only
// exists in other sections would be ignored. For example, drives of RAID controllers have the field "status", but
// drives of SAS adapters have the field "failed" instead.
void rejectUnknownFields(Json const& fields, Names const& knownNames, Names const& moreKnownNames = {})
{
    for (auto const& [name, field] : fields.items())
        if (!knownNames.contains(name) && !moreKnownNames.contains(name))
            throw machine::MachineError("\"" + name + "\" is not known");
}

std::vector<Device> getAttachedDevices(Json const& controller)
{
    std::vector<Device> devices;
    for (auto const& list : deviceLists) {
        auto const descriptions = controller.value(list.name, Json::object());
        for (auto const& [serialNumber, fields] : descriptions.items()) {
            rejectUnknownFields(fields, commonFields, list.additionalFields);
            if (!fields.value("attached", true))
                continue;
            devices.push_back({list.type, fields});
            // The name of the member is the serial number of the device, unless the device has its own field
            // "serialNumber".
            devices.back().fields.emplace("serialNumber", serialNumber);
        }
    }
    return devices;
}

SasAddress getSasAddress(Json const& device)
{
    return std::stoull(device.at("address").get<std::string>(), nullptr, 16);
}

std::string formatSasAddress(SasAddress address)
{
    char text[17];
    std::snprintf(text, sizeof text, "%016lX", address);
    return text;
}

SasController toController(std::string const& pciAddress, Json const& fields)
{
    rejectUnknownFields(fields,
                        {"model", "serialNumber", "firmware", "status", "volumes", "enclosures", "drives", "tapes"});
    SasController controller;
    controller.status = static_cast<SasController::Status>(getNumber(fields, "status", 1));
    controller.model = static_cast<uint8_t>(getNumber(fields, "model"));
    controller.pciAddress = machine::toPciAddress(pciAddress);
    controller.serialNumber = fields.value("serialNumber", "");
    auto& version = controller.firmwareVersion;
    std::sscanf(fields.value("firmware", "").c_str(), "%hu.%hu.%hu.%hu", &version[0], &version[1], &version[2],
                &version[3]);
    auto const volumes = fields.value("volumes", Json::object());
    for (auto const& [index, volume] : volumes.items())
        controller.raidSets.push_back(static_cast<uint32_t>(std::stoul(index)));
    return controller;
}

SasRaidSet toRaidSet(Json const& controller, Json const& fields)
{
    rejectUnknownFields(fields, {"type", "status", "megabytes", "members", "spares", "rebuilding", "osDeviceName"});
    SasRaidSet set;
    set.type = static_cast<uint8_t>(getNumber(fields, "type"));
    set.status = static_cast<uint8_t>(getNumber(fields, "status"));
    set.megabytes = static_cast<uint32_t>(getNumber(fields, "megabytes"));
    set.osDeviceName = fields.value("osDeviceName", "");
    for (auto const& [listName, spare] : {std::pair("members", false), std::pair("spares", true)})
        for (auto const& drive : fields.value(listName, Json::array()))
            set.drives.push_back({getSasAddress(controller.at("drives").at(drive.get<std::string>())), spare,
                                  drive == fields.value("rebuilding", Json())});
    return set;
}

std::optional<SasWear> toWear(Json const& fields)
{
    if (fields.is_null())
        return std::nullopt;
    rejectUnknownFields(fields, {"hours", "used", "wornOut"});
    return SasWear{static_cast<uint32_t>(getNumber(fields, "hours")), static_cast<uint32_t>(getNumber(fields, "used")),
                   fields.value("wornOut", false)};
}

std::optional<SasCarrier> toCarrier(Json const& fields)
{
    if (fields.is_null())
        return std::nullopt;
    rejectUnknownFields(fields, {"answer", "application", "bootLoader"});
    auto const getByte = [&](char const* name) { return static_cast<uint8_t>(getNumber(fields, name)); };
    return SasCarrier{getByte("answer"), getByte("application"), getByte("bootLoader")};
}

SasDevice::Kind getDeviceKind(Device const& device)
{
    using enum SasDevice::Kind;
    switch (device.type) {
    case ScsiType::enclosure: return enclosure;
    case ScsiType::tape: return tape;
    default: return device.fields.value("sata", false) ? sataDrive : sasDrive;
    }
}

// Sets the port of a device. `fields` are the fields of the enclosure that contains the device, or of the device itself
// if it isn't in an enclosure.
void setPort(Json const& fields, SasDevice& device)
{
    if (auto const port = fields.value("port", Json(0)); port.is_string()) // the port has a name or only a number
        device.portName = port;
    else
        device.port = static_cast<unsigned>(machine::toNumber(port));
    if (fields.contains("external"))
        device.external = fields["external"].get<bool>();
}

SasDevice toSasDevice(Json const& controller, Device const& description)
{
    auto const& fields = description.fields;
    SasDevice device;
    device.kind = getDeviceKind(description);
    device.address = getSasAddress(fields);
    if (fields.contains("bay"))
        device.bay = static_cast<unsigned>(getNumber(fields, "bay"));
    device.failed = fields.value("failed", false);
    device.osDeviceName = fields.value("osDeviceName", "");
    device.wear = toWear(fields.value("wear", Json()));
    device.carrier = toCarrier(fields.value("carrier", Json()));
    if (fields.contains("enclosure")) {
        auto const& enclosure = controller.at("enclosures").at(fields["enclosure"].get<std::string>());
        device.enclosure = getSasAddress(enclosure);
        setPort(enclosure, device);
    } else {
        setPort(fields, device);
    }
    return device;
}

// Simulates a request to a controller by calling work(pciAddress, fields). The request fails if the section "failures"
// of the server's description contains an error code for `target`. If `target` is empty, the PCI address of the
// controller is used instead.
int simulateRequest(char const* operation, unsigned controllerIndex,
                    std::function<int(std::string const&, Json const&)> const& work, std::string const& target = "")
{
    auto const controllers = Machine::current().getField("/sas");
    if (controllerIndex >= controllers.size())
        return ENODEV;
    auto const controller = std::next(controllers.begin(), controllerIndex);
    return machine::simulateOperation(operation, target.empty() ? controller.key() : target,
                                      [&] { return work(controller.key(), *controller); });
}

// Returns the name by which the section "failures" refers to a request to a device. This is normally the address of the
// device. If the section has an error code for requests that begin with certain bytes, the name also contains these
// bytes, for example "500000000000000A 12 01 80".
std::string getFailureTarget(char const* operation, SasAddress address, std::span<uint8_t const> request)
{
    for (size_t length = 1; length <= request.size(); ++length) {
        auto const target = formatSasAddress(address) + ' ' + toHexDigits(request.first(length), " ");
        if (Machine::current().getFailureCode(operation, target))
            return target;
    }
    return formatSasAddress(address);
}

// Simulates a request to a device, and copies the result of makeResponse() to `response`. Returns EIO if makeResponse()
// returns an empty text, which means that the device rejects the request.
int simulateDeviceRequest(char const* operation, unsigned controllerIndex, SasAddress address,
                          std::span<uint8_t const> request, std::span<uint8_t> response,
                          std::function<std::string(Device const&)> const& makeResponse)
{
    auto const work = [&](std::string const&, Json const& controller) {
        auto const devices = getAttachedDevices(controller);
        auto const device =
            std::ranges::find(devices, address, [](auto const& candidate) { return getSasAddress(candidate.fields); });
        if (device == devices.end())
            return ENXIO;
        auto const bytes = makeResponse(*device);
        machine::writeBytes(response, 0, bytes);
        return bytes.empty() ? EIO : 0;
    };
    return simulateRequest(operation, controllerIndex, work, getFailureTarget(operation, address, request));
}

} // namespace

int countSasControllers(unsigned& count)
{
    return machine::simulateOperation("countSasControllers", "", [&] {
        count = static_cast<unsigned>(Machine::current().getField("/sas").size());
        return 0;
    });
}

int readSasController(unsigned controller, SasController& data)
{
    return simulateRequest("readSasController", controller, [&](std::string const& pciAddress, Json const& fields) {
        data = toController(pciAddress, fields);
        return 0;
    });
}

int readSasRaidSet(unsigned controller, uint32_t index, SasRaidSet& raidSet)
{
    return simulateRequest("readSasRaidSet", controller, [&](std::string const&, Json const& controllerFields) {
        raidSet = toRaidSet(controllerFields, controllerFields.at("volumes").at(std::to_string(index)));
        return 0;
    });
}

int readSasDevices(unsigned controller, std::vector<SasDevice>& devices)
{
    return simulateRequest("readSasDevices", controller, [&](std::string const&, Json const& controllerFields) {
        devices.clear();
        for (auto const& device : getAttachedDevices(controllerFields))
            devices.push_back(toSasDevice(controllerFields, device));
        return 0;
    });
}

int sendScsi(unsigned controller, SasAddress device, std::span<uint8_t const> command, std::span<uint8_t> response)
{
    return simulateDeviceRequest("sendScsi", controller, device, command, response, [&](Device const& target) {
        return machine::makeScsiResponse(target.type, target.fields, command);
    });
}

int sendSmp(unsigned controller, SasAddress enclosure, std::span<uint8_t const> request, std::span<uint8_t> response)
{
    return simulateDeviceRequest("sendSmp", controller, enclosure, request, response, [&](Device const& target) {
        return target.type == ScsiType::enclosure ? machine::makeSmpResponse(target.fields, request) : "";
    });
}

} // namespace host
