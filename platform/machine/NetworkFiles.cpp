#include "NetworkFiles.h"

#include "Bytes.h"

namespace machine {

namespace {

void addFiles(Files& files, Json const& facts)
{
    auto const folder = "/sys/class/net/" + facts.value("name", "") + "/";
    if (facts.contains("driver"))
        files[folder + "device/uevent"] = "DRIVER=" + facts.at("driver").get<std::string>() + "\n";
    auto const statistics = facts.value("statistics", Json::object());
    for (auto const& [name, count] : statistics.items())
        files[folder + "statistics/" + name] = std::to_string(toNumber(count)) + "\n";
}

} // namespace

Files makeNetworkFiles(Json const& interfaces)
{
    Files files;
    for (auto const& [position, facts] : interfaces.items()) {
        try {
            addFiles(files, facts);
        } catch (std::exception const& error) {
            throw MachineError("/host/interfaces/" + position, error);
        }
    }
    return files;
}

} // namespace machine
