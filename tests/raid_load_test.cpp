// Two controllers with 200 drives in each.
#include "RaidTest.h"

#include <algorithm>
#include <atomic>
#include <set>
#include <thread>

namespace {

// Eight shelves of 25 drives, the last of which is a spare of the volume on the others.
machine::Json fullController(std::string const& name)
{
    constexpr int shelves = 8, bays = 25;
    auto const paths = machine::Json::array({"1I", "2I"});
    machine::Json enclosures, drives, volumes;
    for (int id = 0; id < shelves * bays; ++id) {
        auto const box = id / bays + 1, bay = id % bays + 1;
        auto const number = std::to_string(id);
        drives[number] = {
            {"box", box}, {"bay", bay}, {"paths", paths}, {"model", "XY 100"}, {"serialNumber", name + number}};
        enclosures[std::to_string(box)] = {{"paths", paths}};
        auto& volume = volumes[name + std::to_string(box)];
        if (bay < bays)
            volume["data"].push_back(id);
        else
            volume["spares"][number] = nullptr;
    }
    return {{"serialNumber", name}, {"enclosures", enclosures}, {"drives", drives}, {"volumes", volumes}};
}

machine::Json fullRack()
{
    auto rack = raidRack;
    rack["raid"] = {{"0b:00.0", fullController("P")}, {"0c:00.0", fullController("Q")}};
    return rack;
}

class RaidLoad : public ProviderTest {
protected:
    RaidLoad() : ProviderTest("ZMVRilex", fullRack()) {}

    // All that is published, with all properties.
    std::set<std::string> everything()
    {
        std::set<std::string> instances;
        for (auto const& [className, nameSpace, provider, library] :
             server.manager().registry().getPublishedClasses()) {
            if (provider != "ZMVRilex")
                continue;
            auto const text = server("enumerate " + className + " --namespace " + nameSpace);
            for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
                end = std::min(text.find("\ninstance of ", begin), text.size() - 1) + 1;
                EXPECT_TRUE(instances.insert(text.substr(begin, end - begin)).second)
                    << text.substr(begin, end - begin);
            }
        }
        return instances;
    }
};

} // namespace

// Whole shelves are pulled and plugged again during requests and passes.
TEST_F(RaidLoad, LeavesNothingBehind)
{
    auto const before = everything();
    std::atomic<bool> busy = true;
    std::vector<std::jthread> clients;
    for (auto const* command : {"enumerate ZMV_VZDiskDrive", "enumerate ZMV_VZStorageExtentStorageVolume",
                                "enumerate JQVC_VZStorageExtent --namespace root/cimv2", "pass ZMVRilex"})
        clients.emplace_back([&, command] {
            while (busy)
                EXPECT_EQ(server(command).find("error"), std::string::npos) << command;
        });
    auto const rack = fullRack();
    for (int id = 0; id < 200; id += 40) {
        for (auto const* address : {"0b:00.0", "0c:00.0"}) {
            auto drives = rack["raid"][address]["drives"];
            for (int pulled = id; pulled < id + 40; ++pulled)
                drives.erase(std::to_string(pulled));
            EXPECT_EQ(server(std::string("set /raid/") + address + "/drives '" + drives.dump() + "'"), "");
        }
        runPassAndGetAlerts();
        EXPECT_EQ(countInstances("ZMV_VZDiskDrive"), 320);
    }
    for (auto const* address : {"0b:00.0", "0c:00.0"})
        EXPECT_EQ(server(std::string("set /raid/") + address + " '" + rack["raid"][address].dump() + "'"), "");
    busy = false;
    clients.clear();
    runPassAndGetAlerts();

    std::vector<std::string> differences;
    std::ranges::set_symmetric_difference(before, everything(), std::back_inserter(differences));
    EXPECT_THAT(differences, testing::IsEmpty());
    EXPECT_GT(before.size(), 10000);
}
