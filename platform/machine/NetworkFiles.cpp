#include "NetworkFiles.h"

#include "Bytes.h"

#include <cstdio>

namespace machine {

namespace {

// "02:00:5e:10:00:01", with zeros for an interface that has none.
std::string hardwareAddress(Json const& facts)
{
    auto bytes = toBytes(facts.value("mac", ""));
    bytes.resize(6);
    std::string text;
    for (uint8_t const byte : bytes) {
        char part[4];
        std::snprintf(part, sizeof part, "%s%02x", text.empty() ? "" : ":", byte);
        text += part;
    }
    return text;
}

void addFiles(Files& files, Json const& facts, int number)
{
    auto const folder = "/sys/class/net/" + facts.value("name", "") + "/";
    files[folder + "type"] = facts.value("loopback", false) ? "772\n" : "1\n";
    files[folder + "ifindex"] = std::to_string(number) + "\n";
    files[folder + "address"] = hardwareAddress(facts) + "\n";
    for (std::string const name : facts.value("lower", Json::array()))
        files[folder + "lower_" + name] = "";
    if (facts.contains("driver"))
        files[folder + "device/uevent"] =
            "DRIVER=" + facts.at("driver").get<std::string>() + "\n" +
            (facts.contains("pci") ? "PCI_SLOT_NAME=0000:" + facts.at("pci").get<std::string>() + "\n" : "");
    auto const statistics = facts.value("statistics", Json::object());
    for (auto const& [name, count] : statistics.items())
        files[folder + "statistics/" + name] = std::to_string(toNumber(count)) + "\n";
}

} // namespace

Files makeNetworkFiles(Json const& interfaces)
{
    Files files;
    int number = 0;
    for (auto const& [position, facts] : interfaces.items()) {
        try {
            addFiles(files, facts, ++number);
        } catch (std::exception const& error) {
            throw MachineError("/host/interfaces/" + position, error);
        }
    }
    return files;
}

} // namespace machine
