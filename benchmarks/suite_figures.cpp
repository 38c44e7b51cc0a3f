// What the whole suite costs on the rack server of machines/: the time until every plug-in has answered, the memory
// that it has taken by then, and the processor time of its passes, most of which come every 30 seconds. Then whether it
// stays quick when much happens at once.
#include "Server.h"
#include "orbmc.h"

#include <dlfcn.h>

#include <chrono>
#include <ctime>
#include <fstream>
#include <iostream>

using machine::Json;
using machine::Machine;

namespace {

int sensorReadings = 0;

double residentMegabytes()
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

double processorSeconds()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

double millisecondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Of the pass in which a provider finds that a fact has changed.
double millisecondsToFollow(Server& server, std::string const& provider, std::string const& fact, Json const& before,
                            Json const& after)
{
    auto const original = Machine::current().getField(fact);
    Machine::current().setField(fact, before);
    server("pass " + provider);
    Machine::current().setField(fact, after);
    auto const start = std::chrono::steady_clock::now();
    server("pass " + provider);
    auto const needed = millisecondsSince(start);
    Machine::current().setField(fact, original);
    server("pass " + provider);
    server("alerts");
    return needed;
}

double millisecondsToPull(Server& server, int drives)
{
    std::string const fact = "/sas/03:00.0/drives";
    auto const none = Json::object();
    auto all = none;
    for (int i = 0; i < drives; ++i) {
        auto const number = std::to_string(10000 + i);
        all["SD" + number] = {{"address", "502005E0000" + number}, {"port", "1I"}, {"bay", i}, {"megabytes", 70007}};
    }
    return millisecondsToFollow(server, "ZMVSASHBA", fact, all, none);
}

double millisecondsToLose(Server& server, int links)
{
    std::string const fact = "/host/interfaces";
    auto linked = Machine::current().getField(fact);
    auto lost = linked;
    for (int i = 0; i < links; ++i) {
        auto const number = std::to_string(1000 + i);
        Json port = {{"name", "vmnic" + number},
                     {"mac", "02:00:5E:11:" + number.substr(0, 2) + ":" + number.substr(2)},
                     {"driver", "nx"},
                     {"ipv4", false}};
        linked.push_back(port);
        port["link"] = false;
        lost.push_back(port);
    }
    return millisecondsToFollow(server, "ZMVEthernetPort", fact, linked, lost);
}

double readingsOfAFan(Server& server)
{
    auto const before = sensorReadings;
    std::istringstream answer(server("enumerate ZMV_Fan"));
    int fans = 0;
    for (std::string line; std::getline(answer, line);)
        fans += line.starts_with("instance of");
    return static_cast<double>(sensorReadings - before) / fans;
}

} // namespace

// Takes the place of the library's own, which it calls.
int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    static auto const original = [] {
        Dl_info own;
        dladdr(reinterpret_cast<void*>(BMC_sensor_read), &own);
        return reinterpret_cast<decltype(&BMC_sensor_read)>(dlsym(RTLD_NEXT, own.dli_sname));
    }();
    ++sensorReadings;
    return original(bmc, sensor, reading);
}

int main()
{
    auto const emptyMegabytes = residentMegabytes();
    auto const start = std::chrono::steady_clock::now();
    Server server("rack-server.json");
    server("names CIM_ManagedElement");
    auto const ready = millisecondsSince(start);
    std::cout << "ready after " << ready << " ms, with " << residentMegabytes() - emptyMegabytes << " MB\n";

    constexpr int passes = 100, secondsBetween = 30;
    server("pass");
    auto const before = processorSeconds();
    for (int i = 0; i < passes; ++i)
        server("pass");
    std::cout << "idle: " << (processorSeconds() - before) / passes / secondsBetween * 100 << " % of a core\n";

    server("subscribe");
    std::cout << "1000 SAS drives pulled at once: "
              << millisecondsToPull(server, 1000) / millisecondsToPull(server, 100) << " times the time for 100\n"
              << "400 links lost in one pass: " << millisecondsToLose(server, 400) / millisecondsToLose(server, 40)
              << " times the time for 40\n"
              << "readings of a fan's sensor for one answer: " << readingsOfAFan(server) << '\n';
}
