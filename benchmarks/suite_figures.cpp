// What the whole suite costs on the rack server of machines/: the time until every plug-in has answered, the memory
// that it has taken by then, and the processor time of its passes, most of which come every 30 seconds.
#include "Server.h"

#include <chrono>
#include <ctime>
#include <fstream>
#include <iostream>

namespace {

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

} // namespace

int main()
{
    auto const emptyMegabytes = residentMegabytes();
    auto const start = std::chrono::steady_clock::now();
    Server server("rack-server.json");
    server("names CIM_ManagedElement");
    std::chrono::duration<double, std::milli> const ready = std::chrono::steady_clock::now() - start;
    std::cout << "ready after " << ready.count() << " ms, with " << residentMegabytes() - emptyMegabytes << " MB\n";

    constexpr int passes = 100, secondsBetween = 30;
    server("pass");
    auto const before = processorSeconds();
    for (int i = 0; i < passes; ++i)
        server("pass");
    std::cout << "idle: " << (processorSeconds() - before) / passes / secondsBetween * 100 << " % of a core\n";
}
