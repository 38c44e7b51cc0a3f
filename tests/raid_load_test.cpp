// Tests the RAID provider with two controllers that have 200 drives each.
#include "RaidTest.h"

#include <algorithm>
#include <atomic>
#include <set>
#include <thread>

namespace {

// Returns the description of a controller with eight enclosures. Each enclosure contains a volume on 24 drives, and a
// spare drive for this volume.
machine::Json makeFullController(std::string const& name)
{
    constexpr int enclosureCount = 8, bayCount = 25;
    auto const paths = machine::Json::array({"1I", "2I"});
    machine::Json enclosures, drives, volumes;
    // Box and bay start at 1. For example, ID 49 gives box 49 / 25 + 1 = 2 and bay 49 % 25 + 1 =
    // 25, the last bay, so this drive becomes the spare of the second volume. The description of
    // each enclosure is written 25 times with the same value.
    for (int id = 0; id < enclosureCount * bayCount; ++id) {
        auto const box = id / bayCount + 1, bay = id % bayCount + 1;
        auto const number = std::to_string(id);
        drives[number] = {
            {"box", box}, {"bay", bay}, {"paths", paths}, {"model", "XY 100"}, {"serialNumber", name + number}};
        enclosures[std::to_string(box)] = {{"paths", paths}};
        auto& volume = volumes[name + std::to_string(box)];
        if (bay < bayCount)
            volume["data"].push_back(id);
        else
            volume["spares"][number] = nullptr;
    }
    return {{"serialNumber", name}, {"enclosures", enclosures}, {"drives", drives}, {"volumes", volumes}};
}

machine::Json makeFullServer()
{
    auto server = raidRack;
    server["raid"] = {{"0b:00.0", makeFullController("P")}, {"0c:00.0", makeFullController("Q")}};
    return server;
}

class RaidLoadTest : public ProviderTest {
protected:
    RaidLoadTest() : ProviderTest("ZMVRilex", makeFullServer()) {}

    // Returns all published instances with all their properties.
    std::set<std::string> getAllInstances()
    {
        std::set<std::string> instances;
        for (auto const& [className, nameSpace, provider, library] :
             server.manager().registry().getPublishedClasses()) {
            if (provider != "ZMVRilex")
                continue;
            auto const text = server("enumerate " + className + " --namespace " + nameSpace);
            // Splits the text before each "instance of" that starts a line. If there is no further
            // one, find returns npos, and the minimum selects the last character, so end becomes
            // text.size() and the loop stops. Empty text never enters the loop, which keeps size()
            // - 1 from wrapping around.
            for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
                end = std::min(text.find("\ninstance of ", begin), text.size() - 1) + 1;
                // The insertion fails if two instances have identical text, so duplicates are
                // found here.
                EXPECT_TRUE(instances.insert(text.substr(begin, end - begin)).second)
                    << text.substr(begin, end - begin);
            }
        }
        return instances;
    }
};

} // namespace

// Many drives are removed and inserted again while clients send requests and passes run.
TEST_F(RaidLoadTest, PublishesSameInstancesAfterDrivesAreReinserted)
{
    auto const previousInstances = getAllInstances();
    std::atomic<bool> isRunning = true;
    std::vector<std::jthread> clients;
    for (auto const* command : {"enumerate ZMV_VZDiskDrive", "enumerate ZMV_VZStorageExtentStorageVolume",
                                "enumerate JQVC_VZStorageExtent --namespace root/cimv2", "pass ZMVRilex"})
        clients.emplace_back([&, command] {
            while (isRunning)
                EXPECT_EQ(server(command).find("error"), std::string::npos) << command;
        });
    auto const fullServer = makeFullServer();
    // Each round removes the next 40 drives and brings back those of the previous round, because
    // the list is copied from the full description again. Both controllers lose 40 of 200 drives,
    // which leaves 400 - 80 = 320.
    for (int id = 0; id < 200; id += 40) {
        for (auto const* address : {"0b:00.0", "0c:00.0"}) {
            auto drives = fullServer["raid"][address]["drives"];
            for (int removedId = id; removedId < id + 40; ++removedId)
                drives.erase(std::to_string(removedId));
            EXPECT_EQ(server(std::string("set /raid/") + address + "/drives '" + drives.dump() + "'"), "");
        }
        runPassAndGetAlerts();
        EXPECT_EQ(countInstances("ZMV_VZDiskDrive"), 320);
    }
    for (auto const* address : {"0b:00.0", "0c:00.0"})
        EXPECT_EQ(server(std::string("set /raid/") + address + " '" + fullServer["raid"][address].dump() + "'"), "");
    isRunning = false;
    // Destroying the threads joins them. The flag must be cleared first, or this would wait
    // forever. Afterwards no client can run a pass while the instances are compared.
    clients.clear();
    runPassAndGetAlerts();

    std::vector<std::string> differences;
    // Finds instances that are missing as well as instances that are left over. The algorithm
    // needs sorted ranges, which the sets provide.
    std::ranges::set_symmetric_difference(previousInstances, getAllInstances(), std::back_inserter(differences));
    EXPECT_THAT(differences, testing::IsEmpty());
    // Without this check, the test would also pass if both enumerations returned nothing.
    EXPECT_GT(previousInstances.size(), 10000);
}
