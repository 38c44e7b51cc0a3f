// Measures all plug-ins together on the simulated rack server:
// - how long the plug-ins take to start, and how much memory they use afterwards
// - how much processor time their regular checks of the hardware need
// - whether a check stays fast when many parts of the server change at once
#include "Server.h"
#include "findReplacedFunction.h"
#include "orbmc.h"

#include <chrono>
#include <ctime>
#include <fstream>
#include <iostream>

using machine::Json;
using machine::Machine;

namespace {

int sensorReadings = 0;

double getResidentMegabytes()
{
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;) {
        if (word == "VmRSS:") {
            double kilobytes = 0;
            status >> kilobytes;
            return kilobytes / 1024;
        }
    }
    return 0;
}

double getProcessorSeconds()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

double getMillisecondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Returns how many milliseconds a provider's check of the hardware takes after a field of the simulated server has
// changed from previousValue to newValue. Restores the original value of the field afterwards.
double measureChange(Server& server, std::string const& provider, std::string const& field, Json const& previousValue,
                     Json const& newValue)
{
    auto const originalValue = Machine::current().getField(field);
    Machine::current().setField(field, previousValue);
    server("pass " + provider);
    Machine::current().setField(field, newValue);
    auto const start = std::chrono::steady_clock::now();
    server("pass " + provider);
    auto const milliseconds = getMillisecondsSince(start);
    Machine::current().setField(field, originalValue);
    server("pass " + provider);
    server("alerts");
    return milliseconds;
}

double measureRemovalOfDrives(Server& server, int driveCount)
{
    auto const noDrives = Json::object();
    auto drives = noDrives;
    for (int i = 0; i < driveCount; ++i) {
        auto const number = std::to_string(10000 + i);
        drives["SD" + number] = {{"address", "502005E0000" + number}, {"port", "1I"}, {"bay", i}, {"megabytes", 70007}};
    }
    return measureChange(server, "ZMVSASHBA", "/sas/03:00.0/drives", drives, noDrives);
}

double measureLossOfLinks(Server& server, int linkCount)
{
    std::string const field = "/host/interfaces";
    auto interfacesWithLinks = Machine::current().getField(field);
    auto interfacesWithoutLinks = interfacesWithLinks;
    for (int i = 0; i < linkCount; ++i) {
        auto const number = std::to_string(1000 + i);
        Json port = {{"name", "vmnic" + number},
                     {"mac", "02:00:5E:11:" + number.substr(0, 2) + ":" + number.substr(2)},
                     {"driver", "nx"},
                     {"ipv4", false}};
        interfacesWithLinks.push_back(port);
        port["link"] = false;
        interfacesWithoutLinks.push_back(port);
    }
    return measureChange(server, "ZMVEthernetPort", field, interfacesWithLinks, interfacesWithoutLinks);
}

// Requests all instances of ZMV_Fan. Returns the number of sensor readings that this request causes, divided by the
// number of fans.
double countReadingsPerFan(Server& server)
{
    auto const previousReadings = sensorReadings;
    std::istringstream output(server("enumerate ZMV_Fan"));
    int fans = 0;
    for (std::string line; std::getline(output, line);)
        fans += line.starts_with("instance of");
    return static_cast<double>(sensorReadings - previousReadings) / fans;
}

} // namespace

// Counts how often the plug-ins read a sensor, and calls the function of the same name in the library orbmc. The
// plug-ins call this function instead of the library's function, because the program exports it.
int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    ++sensorReadings;
    return findReplacedFunction(BMC_sensor_read)(bmc, sensor, reading);
}

int main()
{
    auto const megabytesAtStart = getResidentMegabytes();
    auto const start = std::chrono::steady_clock::now();
    Server server("rack-server.json");
    server("names CIM_ManagedElement");
    auto const startMilliseconds = getMillisecondsSince(start);
    std::cout << "Start: " << startMilliseconds << " ms, " << getResidentMegabytes() - megabytesAtStart << " MB\n";

    constexpr int passes = 100;
    constexpr int secondsBetweenPasses = 30; // for most providers
    server("pass");
    auto const previousProcessorSeconds = getProcessorSeconds();
    for (int i = 0; i < passes; ++i)
        server("pass");
    auto const processorSecondsPerPass = (getProcessorSeconds() - previousProcessorSeconds) / passes;
    std::cout << "Processor time without changes: " << processorSecondsPerPass / secondsBetweenPasses * 100
              << " % of a core\n";

    server("subscribe");
    std::cout << "Removing 1000 SAS drives takes "
              << measureRemovalOfDrives(server, 1000) / measureRemovalOfDrives(server, 100)
              << " times as long as removing 100.\n"
              << "Losing 400 network links takes " << measureLossOfLinks(server, 400) / measureLossOfLinks(server, 40)
              << " times as long as losing 40.\n"
              << "Readings of each fan's sensor when a client requests all fans: " << countReadingsPerFan(server)
              << std::endl; // A provider may end the process before std::cout is flushed.
}
