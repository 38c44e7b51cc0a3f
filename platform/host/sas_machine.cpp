// The SAS controllers of the simulated server.
#include "sas.h"

#include <ScsiAnswers.h>
#include <StandIn.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <set>

using machine::Json;
using machine::Machine;
using machine::numberOf;
using machine::ScsiType;

namespace host {

namespace {

using Names = std::set<std::string>;

struct Section {
    char const* name;
    ScsiType type;
    Names facts; // of its devices, besides those of all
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
    Json facts;
};

// A misspelt fact would change nothing.
void requireKnown(Json const& facts, Names const& names, Names const& more = {})
{
    for (auto const& [name, fact] : facts.items())
        if (!names.contains(name) && !more.contains(name))
            throw machine::MachineError("\"" + name + "\" is not known");
}

std::vector<Device> devicesOf(Json const& controller)
{
    std::vector<Device> devices;
    for (auto const& section : sections) {
        auto const described = controller.value(section.name, Json::object());
        for (auto const& [name, facts] : described.items()) {
            requireKnown(facts, factsOfAll, section.facts);
            if (!facts.value("attached", true))
                continue;
            devices.push_back({section.type, facts});
            devices.back().facts.emplace("serialNumber", name);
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

SasController toController(std::string const& pciAddress, Json const& facts)
{
    requireKnown(facts, {"model", "serialNumber", "firmware", "status", "volumes", "enclosures", "drives", "tapes"});
    SasController controller;
    controller.status = static_cast<SasController::Status>(numberOf(facts, "status", 1));
    controller.model = static_cast<uint8_t>(numberOf(facts, "model"));
    controller.pciAddress = machine::toPciDevice(pciAddress);
    controller.serialNumber = facts.value("serialNumber", "");
    auto& version = controller.firmwareVersion;
    std::sscanf(facts.value("firmware", "").c_str(), "%hu.%hu.%hu.%hu", &version[0], &version[1], &version[2],
                &version[3]);
    auto const volumes = facts.value("volumes", Json::object());
    for (auto const& [index, volume] : volumes.items())
        controller.raidSets.push_back(static_cast<uint32_t>(std::stoul(index)));
    return controller;
}

SasRaidSet toRaidSet(Json const& controller, Json const& facts)
{
    requireKnown(facts, {"type", "status", "megabytes", "members", "spares", "rebuilding", "osDeviceName"});
    SasRaidSet set;
    set.type = static_cast<uint8_t>(numberOf(facts, "type"));
    set.status = static_cast<uint8_t>(numberOf(facts, "status"));
    set.megabytes = static_cast<uint32_t>(numberOf(facts, "megabytes"));
    set.osDeviceName = facts.value("osDeviceName", "");
    for (auto const& [use, spare] : {std::pair("members", false), std::pair("spares", true)})
        for (auto const& drive : facts.value(use, Json::array()))
            set.drives.push_back(
                {addressOf(controller.at("drives").at(drive)), spare, drive == facts.value("rebuilding", Json())});
    return set;
}

std::optional<SasWear> toWear(Json const& facts)
{
    if (facts.is_null())
        return std::nullopt;
    requireKnown(facts, {"hours", "used", "wornOut"});
    return SasWear{static_cast<uint32_t>(numberOf(facts, "hours")), static_cast<uint32_t>(numberOf(facts, "used")),
                   facts.value("wornOut", false)};
}

std::optional<SasCarrier> toCarrier(Json const& facts)
{
    if (facts.is_null())
        return std::nullopt;
    requireKnown(facts, {"answer", "application", "bootLoader"});
    auto const byte = [&](char const* name) { return static_cast<uint8_t>(numberOf(facts, name)); };
    return SasCarrier{byte("answer"), byte("application"), byte("bootLoader")};
}

SasDevice::Kind kindOf(Device const& device)
{
    using enum SasDevice::Kind;
    switch (device.type) {
    case ScsiType::enclosure: return enclosure;
    case ScsiType::tape: return tape;
    default: return device.facts.value("sata", false) ? sataDrive : sasDrive;
    }
}

// The port has a name or only its number.
void describePort(Json const& facts, SasDevice& device)
{
    if (auto const port = facts.value("port", Json(0)); port.is_string())
        device.portName = port;
    else
        device.port = static_cast<unsigned>(machine::toNumber(port));
    if (facts.contains("external"))
        device.external = facts["external"].get<bool>();
}

SasDevice toDevice(Json const& controller, Device const& source)
{
    auto const& facts = source.facts;
    SasDevice device;
    device.kind = kindOf(source);
    device.address = addressOf(facts);
    if (facts.contains("bay"))
        device.bay = static_cast<unsigned>(numberOf(facts, "bay"));
    device.failed = facts.value("failed", false);
    device.osDeviceName = facts.value("osDeviceName", "");
    device.wear = toWear(facts.value("wear", Json()));
    device.carrier = toCarrier(facts.value("carrier", Json()));
    if (facts.contains("enclosure")) {
        auto const& enclosure = controller.at("enclosures").at(facts["enclosure"]);
        device.enclosure = addressOf(enclosure);
        describePort(enclosure, device);
    } else {
        describePort(facts, device);
    }
    return device;
}

// Does the work for a controller, which the machine knows by its PCI address.
int ask(char const* operation, unsigned number, std::function<int(std::string const&, Json const&)> const& work,
        std::string const& what = "")
{
    auto const controllers = Machine::current().get("/sas");
    if (number >= controllers.size())
        return ENODEV;
    auto const controller = std::next(controllers.begin(), number);
    return machine::perform(operation, what.empty() ? controller.key() : what,
                            [&] { return work(controller.key(), *controller); });
}

// The device, unless a failure names the request by its first bytes, too: "500000000000000A 12 01 80".
std::string failingPart(char const* operation, SasAddress address, std::span<uint8_t const> request)
{
    for (size_t length = 1; length <= request.size(); ++length) {
        auto const part = toText(address) + ' ' + machine::toHexText(request.first(length));
        if (Machine::current().failure(operation, part))
            return part;
    }
    return toText(address);
}

// Lets a device answer; EIO when it refuses the request.
int send(char const* operation, unsigned controller, SasAddress address, std::span<uint8_t const> request,
         std::span<uint8_t> response, std::function<std::string(Device const&)> const& answer)
{
    auto const work = [&](std::string const&, Json const& facts) {
        auto const devices = devicesOf(facts);
        auto const device = std::ranges::find(devices, address, [](auto const& each) { return addressOf(each.facts); });
        if (device == devices.end())
            return ENXIO;
        auto const bytes = answer(*device);
        machine::write(response, 0, bytes);
        return bytes.empty() ? EIO : 0;
    };
    return ask(operation, controller, work, failingPart(operation, address, request));
}

} // namespace

int countSasControllers(unsigned& count)
{
    return machine::perform("countSasControllers", "", [&] {
        count = static_cast<unsigned>(Machine::current().get("/sas").size());
        return 0;
    });
}

int readSasController(unsigned controller, SasController& facts)
{
    return ask("readSasController", controller, [&](std::string const& pciAddress, Json const& source) {
        facts = toController(pciAddress, source);
        return 0;
    });
}

int readSasRaidSet(unsigned controller, uint32_t index, SasRaidSet& facts)
{
    return ask("readSasRaidSet", controller, [&](std::string const&, Json const& source) {
        facts = toRaidSet(source, source.at("volumes").at(std::to_string(index)));
        return 0;
    });
}

int readSasDevices(unsigned controller, std::vector<SasDevice>& facts)
{
    return ask("readSasDevices", controller, [&](std::string const&, Json const& source) {
        facts.clear();
        for (auto const& device : devicesOf(source))
            facts.push_back(toDevice(source, device));
        return 0;
    });
}

int sendScsi(unsigned controller, SasAddress device, std::span<uint8_t const> command, std::span<uint8_t> response)
{
    return send("sendScsi", controller, device, command, response,
                [&](Device const& source) { return machine::answerScsi(source.type, source.facts, command); });
}

int sendSmp(unsigned controller, SasAddress enclosure, std::span<uint8_t const> request, std::span<uint8_t> response)
{
    return send("sendSmp", controller, enclosure, request, response, [&](Device const& source) {
        return source.type == ScsiType::enclosure ? machine::answerSmp(source.facts, request) : "";
    });
}

} // namespace host
