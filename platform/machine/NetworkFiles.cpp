/*
 * Turns the JSON list of network interfaces into a map from absolute server paths to file
 * contents, without writing to disk. The interfaces add their entries to one shared map, and an
 * exception from one of them discards it, so a caller gets the complete set or an error.
 */
#include "NetworkFiles.h"

#include "Bytes.h"

#include <cstdio>

namespace machine {

namespace {

// Returns the MAC address of an interface, such as "02:00:5e:10:00:01". If the interface has no address, returns an
// address of zeros.
std::string formatMacAddress(Json const& interface)
{
    auto bytes = toBytes(interface.value("mac", ""));
    // Pads a shorter address with zeros and cuts a longer one, so the text has six pairs of
    // digits.
    bytes.resize(6);
    std::string text;
    for (uint8_t const byte : bytes) {
        // Room for a colon, two digits and the terminating null.
        char digits[4];
        std::snprintf(digits, sizeof digits, "%s%02x", text.empty() ? "" : ":", byte);
        text += digits;
    }
    return text;
}

void addInterfaceFiles(Files& files, Json const& interface, int index)
{
    auto const folder = "/sys/class/net/" + interface.value("name", "") + "/";
    files[folder + "type"] = interface.value("loopback", false) ? "772\n" : "1\n"; // 772: loopback, 1: Ethernet
    files[folder + "ifindex"] = std::to_string(index) + "\n";
    files[folder + "address"] = formatMacAddress(interface) + "\n";
    // The name of a lower interface is part of the file name, so the file itself stays empty.
    for (std::string const name : interface.value("lower", Json::array()))
        files[folder + "lower_" + name] = "";
    if (interface.contains("driver"))
        files[folder + "device/uevent"] =
            "DRIVER=" + interface.at("driver").get<std::string>() + "\n" +
            (interface.contains("pci") ? "PCI_SLOT_NAME=0000:" + interface.at("pci").get<std::string>() + "\n" : "");
    // Needs a variable, because items() only refers to the object and a temporary could be
    // destroyed before the loop runs.
    auto const statistics = interface.value("statistics", Json::object());
    for (auto const& [name, count] : statistics.items())
        files[folder + "statistics/" + name] = std::to_string(toNumber(count)) + "\n";
}

} // namespace

Files makeNetworkFiles(Json const& interfaces)
{
    Files files;
    int index = 0; // the kernel numbers the interfaces from 1
    for (auto const& [position, interface] : interfaces.items()) {
        try {
            addInterfaceFiles(files, interface, ++index);
        } catch (std::exception const& error) {
            // `position` counts from 0, so "/host/interfaces/0" is the interface with ifindex 1.
            throw MachineError("/host/interfaces/" + position, error);
        }
    }
    return files;
}

} // namespace machine
