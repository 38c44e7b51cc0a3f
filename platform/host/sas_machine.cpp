// The SAS controllers of the simulated server.
#include "sas.h"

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

struct Section {
    char const* name;
    ScsiType type;
    Names fields; // of its devices, besides those of all
};
Section const sections[] = {
    {"enclosures", ScsiType::enclosure, {"bays", "fans", "powerSupplies", "temperatures"}},
    {"drives",
     ScsiType::disk,
     {"enclosure", "bay", "sata", "megabytes", "blockSize", "rpm", "wear", "carrier", "failed", "failurePredicted"}},
    {"tapes", ScsiType::tape, {"failed", "failurePredicted"}},
};
Names const factsOfAll = {"attached", "address",  "port",         "external",    "vendor",
                          "product",  "revision", "serialNumber", "osDeviceName"};

struct Device {
    ScsiType type;
    Json fields;
};

// A misspelt field would change nothing.
void requireKnown(Json const& fields, Names const& names, Names const& more = {})
{
    for (auto const& [name, field] : fields.items())
        if (!names.contains(name) && !more.contains(name))
            throw machine::MachineError("\"" + name + "\" is not known");
}

std::vector<Device> devicesOf(Json const& controller)
{
    std::vector<Device> devices;
    for (auto const& section : sections) {
        auto const described = controller.value(section.name, Json::object());
        for (auto const& [name, fields] : described.items()) {
            requireKnown(fields, factsOfAll, section.fields);
            if (!fields.value("attached", true))
                continue;
            devices.push_back({section.type, fields});
            devices.back().fields.emplace("serialNumber", name);
        }
    }
    return devices;
}

SasAddress addressOf(Json const& device)
{
    return std::stoull(device.at("address").get<std::string>(), nullptr, 16);
}

std::string toText(SasAddress address)
{
    char text[17];
    std::snprintf(text, sizeof text, "%016lX", address);
    return text;
}

SasController toController(std::string const& pciAddress, Json const& fields)
{
    requireKnown(fields, {"model", "serialNumber", "firmware", "status", "volumes", "enclosures", "drives", "tapes"});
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
    requireKnown(fields, {"type", "status", "megabytes", "members", "spares", "rebuilding", "osDeviceName"});
    SasRaidSet set;
    set.type = static_cast<uint8_t>(getNumber(fields, "type"));
    set.status = static_cast<uint8_t>(getNumber(fields, "status"));
    set.megabytes = static_cast<uint32_t>(getNumber(fields, "megabytes"));
    set.osDeviceName = fields.value("osDeviceName", "");
    for (auto const& [use, spare] : {std::pair("members", false), std::pair("spares", true)})
        for (auto const& drive : fields.value(use, Json::array()))
            set.drives.push_back(
                {addressOf(controller.at("drives").at(drive)), spare, drive == fields.value("rebuilding", Json())});
    return set;
}

std::optional<SasWear> toWear(Json const& fields)
{
    if (fields.is_null())
        return std::nullopt;
    requireKnown(fields, {"hours", "used", "wornOut"});
    return SasWear{static_cast<uint32_t>(getNumber(fields, "hours")), static_cast<uint32_t>(getNumber(fields, "used")),
                   fields.value("wornOut", false)};
}

std::optional<SasCarrier> toCarrier(Json const& fields)
{
    if (fields.is_null())
        return std::nullopt;
    requireKnown(fields, {"answer", "application", "bootLoader"});
    auto const byte = [&](char const* name) { return static_cast<uint8_t>(getNumber(fields, name)); };
    return SasCarrier{byte("answer"), byte("application"), byte("bootLoader")};
}

SasDevice::Kind kindOf(Device const& device)
{
    using enum SasDevice::Kind;
    switch (device.type) {
    case ScsiType::enclosure: return enclosure;
    case ScsiType::tape: return tape;
    default: return device.fields.value("sata", false) ? sataDrive : sasDrive;
    }
}

// The port has a name or only its number.
void describePort(Json const& fields, SasDevice& device)
{
    if (auto const port = fields.value("port", Json(0)); port.is_string())
        device.portName = port;
    else
        device.port = static_cast<unsigned>(machine::toNumber(port));
    if (fields.contains("external"))
        device.external = fields["external"].get<bool>();
}

SasDevice toDevice(Json const& controller, Device const& source)
{
    auto const& fields = source.fields;
    SasDevice device;
    device.kind = kindOf(source);
    device.address = addressOf(fields);
    if (fields.contains("bay"))
        device.bay = static_cast<unsigned>(getNumber(fields, "bay"));
    device.failed = fields.value("failed", false);
    device.osDeviceName = fields.value("osDeviceName", "");
    device.wear = toWear(fields.value("wear", Json()));
    device.carrier = toCarrier(fields.value("carrier", Json()));
    if (fields.contains("enclosure")) {
        auto const& enclosure = controller.at("enclosures").at(fields["enclosure"]);
        device.enclosure = addressOf(enclosure);
        describePort(enclosure, device);
    } else {
        describePort(fields, device);
    }
    return device;
}

// Does the work for a controller, which the machine knows by its PCI address.
int ask(char const* operation, unsigned number, std::function<int(std::string const&, Json const&)> const& work,
        std::string const& what = "")
{
    auto const controllers = Machine::current().getField("/sas");
    if (number >= controllers.size())
        return ENODEV;
    auto const controller = std::next(controllers.begin(), number);
    return machine::simulateOperation(operation, what.empty() ? controller.key() : what,
                                      [&] { return work(controller.key(), *controller); });
}

// The device, unless a failure names the request by its first bytes, too: "500000000000000A 12 01 80".
std::string failingPart(char const* operation, SasAddress address, std::span<uint8_t const> request)
{
    for (size_t length = 1; length <= request.size(); ++length) {
        auto const part = toText(address) + ' ' + machine::toHexText(request.first(length));
        if (Machine::current().getFailureCode(operation, part))
            return part;
    }
    return toText(address);
}

// Lets a device answer; EIO when it refuses the request.
int send(char const* operation, unsigned controller, SasAddress address, std::span<uint8_t const> request,
         std::span<uint8_t> response, std::function<std::string(Device const&)> const& answer)
{
    auto const work = [&](std::string const&, Json const& fields) {
        auto const devices = devicesOf(fields);
        auto const device =
            std::ranges::find(devices, address, [](auto const& each) { return addressOf(each.fields); });
        if (device == devices.end())
            return ENXIO;
        auto const bytes = answer(*device);
        machine::writeBytes(response, 0, bytes);
        return bytes.empty() ? EIO : 0;
    };
    return ask(operation, controller, work, failingPart(operation, address, request));
}

} // namespace

int countSasControllers(unsigned& count)
{
    return machine::simulateOperation("countSasControllers", "", [&] {
        count = static_cast<unsigned>(Machine::current().getField("/sas").size());
        return 0;
    });
}

int readSasController(unsigned controller, SasController& fields)
{
    return ask("readSasController", controller, [&](std::string const& pciAddress, Json const& source) {
        fields = toController(pciAddress, source);
        return 0;
    });
}

int readSasRaidSet(unsigned controller, uint32_t index, SasRaidSet& fields)
{
    return ask("readSasRaidSet", controller, [&](std::string const&, Json const& source) {
        fields = toRaidSet(source, source.at("volumes").at(std::to_string(index)));
        return 0;
    });
}

int readSasDevices(unsigned controller, std::vector<SasDevice>& fields)
{
    return ask("readSasDevices", controller, [&](std::string const&, Json const& source) {
        fields.clear();
        for (auto const& device : devicesOf(source))
            fields.push_back(toDevice(source, device));
        return 0;
    });
}

int sendScsi(unsigned controller, SasAddress device, std::span<uint8_t const> command, std::span<uint8_t> response)
{
    return send("sendScsi", controller, device, command, response,
                [&](Device const& source) { return machine::makeScsiResponse(source.type, source.fields, command); });
}

int sendSmp(unsigned controller, SasAddress enclosure, std::span<uint8_t const> request, std::span<uint8_t> response)
{
    return send("sendSmp", controller, enclosure, request, response, [&](Device const& source) {
        return source.type == ScsiType::enclosure ? machine::makeSmpResponse(source.fields, request) : "";
    });
}

} // namespace host
