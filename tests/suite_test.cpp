// All plug-ins together, on the servers of machines/.
#include "Server.h"
#include "WarningCapture.h"
#include "clientOutput.h"
#include "shell.h"
#include "text.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <map>
#include <numeric>
#include <set>
#include <thread>
#include <utility>

using testing::IsSupersetOf;

namespace {

std::set<std::string> linesOf(std::string const& text)
{
    std::istringstream lines(text);
    std::set<std::string> found;
    for (std::string line; std::getline(lines, line);)
        found.insert(line);
    return found;
}

// The printed instances, but for the times that they tell.
std::set<std::string> instancesIn(std::string const& text)
{
    std::istringstream lines(text);
    std::set<std::string> found;
    std::string instance;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("instance of "))
            instance.clear();
        if (line.find("Time") == line.npos)
            instance += line + '\n';
        if (line == "};")
            found.insert(instance);
    }
    return found;
}

std::vector<std::string> differencesOf(std::set<std::string> const& one, std::set<std::string> const& other)
{
    std::vector<std::string> differences;
    std::ranges::set_symmetric_difference(one, other, std::back_inserter(differences));
    return differences;
}

// Commands, one a line, and what they print.
std::string answersOf(Server& server, std::string const& commands)
{
    std::istringstream lines(commands);
    std::string answers;
    for (std::string line; std::getline(lines, line);)
        answers += server(line);
    return answers;
}

// The command for each class but the executive's: asked for those, it would start.
std::string forEachClass(char const* command, Server& server)
{
    std::string commands;
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses())
        if (provider != "ZMVExecutive")
            commands += std::string(command) + " " + className + " --namespace " + nameSpace + "\n";
    return commands;
}

// What associations join, by their paths: "CLASS ROLE=CLASS ROLE=CLASS", the roles in the order of their names.
std::set<std::string> associationsIn(std::string const& paths)
{
    std::set<std::string> found;
    for (auto const& line : linesOf(paths)) {
        auto const path = cimom::toPath(line);
        std::set<std::string> ends;
        for (auto const& [role, value] : path.keys)
            if (auto const* const end = value.as<cimom::ObjectPath>())
                ends.insert(" " + role.text + "=" + end->className.text);
        if (!ends.empty())
            found.insert(std::accumulate(ends.begin(), ends.end(), path.className.text));
    }
    return found;
}

class Suite : public testing::TestWithParam<char const*> {};

} // namespace

TEST_P(Suite, LeadsFromEachInstanceToTheOthers)
{
    Server server(GetParam());
    EXPECT_THAT(linesOf(server("pass")), testing::Each(testing::EndsWith(": return = 0;")));
    std::map<std::string, std::set<std::string>> associated;
    auto const associatesOf = [&](std::string const& path) {
        auto const [entry, isNew] = associated.try_emplace(path);
        if (isNew)
            entry->second = linesOf(server("associatornames " + path));
        return entry->second;
    };
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses()) {
        for (auto const& path :
             server.manager().enumerateInstanceNames({}, {nameSpace, className}).getAll<cimom::ObjectPath>()) {
            EXPECT_THAT(server("get " + toText(path)),
                        testing::StartsWith("instance of " + path.className.text + " {"));
            std::vector<std::string> ends;
            for (auto const& [name, value] : path.keys) {
                if (auto const* const end = value.as<cimom::ObjectPath>())
                    ends.push_back(toText(*end));
            }
            for (auto const& end : ends) {
                auto others = ends;
                std::erase(others, end);
                EXPECT_THAT(associatesOf(end), IsSupersetOf(others)) << toText(path);
            }
        }
    }
}

// Hardware of every area fails and returns, and single reads fail, while clients ask for all there is.
TEST(Clients, MayAskWhileEverythingChanges)
{
    Server server("rack-server.json");
    server("subscribe");
    auto const& classes = server.manager().registry().getPublishedClasses();
    auto const settle = [&] {
        server("wait 130"); // the memory looks again
        for (int i = 0; i < 3; ++i)
            server("pass");
        return instancesIn(answersOf(server, forEachClass("enumerate", server)));
    };
    auto const before = settle();

    constexpr int rounds = 2;
    std::atomic<int> busy = 20;
    std::vector<std::jthread> clients;
    for (size_t client = 0; client < 20; ++client)
        clients.emplace_back([&, client] {
            for (size_t i = 0; i < rounds * classes.size() / 20; ++i) {
                auto const& entry = classes[(client + i * 20) % classes.size()];
                auto const paths = linesOf(server("names " + entry.className + " --namespace " + entry.nameSpace));
                if (!paths.empty())
                    server((i % 2 ? "associators " : "get ") + *paths.begin());
            }
            --busy;
        });
    std::pair<char const*, char const*> const changes[] = {
        {"/bmc/sensors/Fan 1/states", "16"},
        {"/bmc/sensors/Power Supply 1/states", "3"},
        {"/mp/selfTest", "1"},
        {"/memory/modules/1/1/fault", "1"},
        {"/host/interfaces/2/link", "false"},
        {"/raid/0b:00.0/drives/10", "null"},
        {"/raid/0b:00.0/enclosures", "{}"},
        {"/sas/14:00.0/drives/SD240004", "null"},
        {"/failures/BMC_open", R"({"98": 5})"},
        {"/failures/readRaidDrives", R"({"0b:00.0": 5})"},
        {"/failures/interfaces", R"({"*": 5})"},
        {"/host/name", R"("other")"},
    };
    while (busy > 0) {
        for (auto const& [fact, value] : changes) {
            auto const good = server(std::string("show '") + fact + "'");
            EXPECT_EQ(server("set '" + std::string(fact) + "' '" + value + "'"), "");
            server("pass");
            server("set '" + std::string(fact) + "' '" + (good.starts_with("error") ? "null" : good) + "'");
        }
    }
    clients.clear();
    EXPECT_THAT(differencesOf(before, settle()), testing::IsEmpty());
}

namespace {

// In two minutes the memory and the event log are read again.
constexpr char const* twoPasses = "wait 121\npass\nwait 121\npass\n";

// All that another server shows, in a process of its own, after these commands.
std::set<std::string> instancesOfAnother(std::filesystem::path const& machine, std::string const& commands,
                                         Server& server)
{
    auto const file = machine::Machine::current().getRootFolder() / "commands";
    std::ofstream(file) << "pass\n" << commands << '\n' << twoPasses << forEachClass("enumerate", server);
    auto const [output, status] =
        runShell("'" CIMOM "' --machine '" + machine.string() + "' - <'" + file.string() + "'");
    EXPECT_EQ(status, 0) << output;
    return instancesIn(output);
}

struct Change {
    char const* name;
    char const* machine;
    char const* commands; // one a line
};

// One of a kind: what a thing is, which things there are, and how they belong together.
Change const changes[] = {
    {"SasSpareTakesOver", "rack-server.json",
     R"(set /sas/14:00.0/volumes/0/members '["SD240001", "SD240003"]'
        set /sas/14:00.0/volumes/0/spares '[]')"},
    {"SasVolumeAndItsFirstSpareCome", "rack-server.json",
     R"(set /sas/03:00.0/volumes '{"4": {"type": 2, "megabytes": 70000, "members": ["SS240001"]}}'
        pass
        set /sas/03:00.0/volumes/4/spares '["SD240005"]')"},
    {"SasEnclosureComes", "rack-server.json",
     R"(set /sas/03:00.0/enclosures '{"BX9": {"address": "502005E000000900", "port": "1E", "bays": 4, "fans": [2]}}')"},
    {"RaidDriveIsReplaced", "rack-server.json",
     R"(set /raid/0b:00.0/drives/0 null
        pass
        set /raid/0b:00.0/drives/11 '{"box": 1, "bay": 1, "paths": ["1I"], "serialNumber": "D1A12"}'
        set /raid/0b:00.0/volumes/600508B1001C17A1/data [1,11])"},
    {"RaidPathFails", "rack-server.json", R"(set /raid/0b:00.0/drives/0/paths '[{"port": "1I", "status": 5}]')"},
    {"RaidVolumeIsDeleted", "rack-server.json", "set /raid/0b:00.0/volumes/600508B1001C17A1 null"},
    {"RaidVolumeComes", "rack-server.json",
     R"(set /raid/0b:00.0/volumes/0NEW '{"tolerance": 1, "data": [10], "totalBlocks": 3145728}')"},
    {"RaidVolumeLosesItsCache", "rack-server.json", "set /raid/06:00.0/volumes/600508B1001C17B1/relatedLUN null"},
    {"ManagementProcessorMoves", "rack-server.json",
     R"(set /mp/nic/address '"192.0.2.99"'
        set /mp/nic/hostName '"mp9"')"},
    {"BladeEnclosureIsRenamed", "blade-server.json",
     R"(set /blade/enclosureName '"E9"'
        set /blade/rackName '"R9"'
        set /blade/enclosureFirmware '"9.99"')"},
};

void PrintTo(Change const& change, std::ostream* out)
{
    *out << change.name;
}

class AtWork : public testing::TestWithParam<Change> {};

} // namespace

TEST_P(AtWork, AChangeIsToldAsAfterAStart)
{
    Server server(GetParam().machine);
    server("pass");
    answersOf(server, GetParam().commands);
    answersOf(server, twoPasses);
    auto const changed = machine::Machine::current().getRootFolder() / "changed.json";
    std::ofstream(changed) << server("show ''");
    EXPECT_THAT(differencesOf(instancesOfAnother(changed, "", server),
                              instancesIn(answersOf(server, forEachClass("enumerate", server)))),
                testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(When, AtWork, testing::ValuesIn(changes), [](auto const& test) { return test.param.name; });

namespace {

// Hardware that breaks while a reading fails.
struct Breakage {
    char const* name;
    char const* breaks; // commands, one a line
    char const* failure;
    bool isHidden;      // the failing reading is the one that would tell
    char const* device; // its class and a part of its keys
    char const* status; // of the broken device
    char const* alert;
};

Breakage const breakages[] = {
    {"Fan", "set '/bmc/sensors/Fan 1/states' 16", R"({"BMC_sensor_read": {"Fan 1": 5}})", true, "ZMV_Fan VRT:ZMV_Fan:1",
     "OperationalStatus = {6};\n", "3 trap 6036 flags 16"},
    {"PowerSupply", "set '/bmc/sensors/Power Supply 1/states' 3", R"({"BMC_sensor_read": {"Power Supply 1": 5}})", true,
     "ZMV_PowerSupply VRT:ZMV_PowerSupply:1", "OperationalStatus = {6, 2};\n", "3 trap 6050 flags 16 status 2"},
    {"MemoryModule", "set /memory/modules/1/1/fault 1\nset '/bmc/sensors/Memory Errors/value' 1",
     R"({"BMC_sensor_read": {"Memory Errors": 5}})", false, "ZMV_MemoryModule 1-01", "OperationalStatus = {3, 5};\n",
     "2, 1 trap 6056 flags 12"},
    {"EventLog", R"(set /bmc/log/9 '{"severity": 15}')", R"({"BMC_ZEL_get_entry": {"1": -1}})", false,
     "ZMV_ZELRecordLog :1", "OperationalStatus = {6};\n", ""},
    {"ManagementProcessor", "set /mp/nic/link 3", R"({"getResponse": {"103": -1}})", false,
     "ZMV_ManagementProcessor :1", "OperationalStatus = {6, 6};\n", "4"},
    {"EthernetPort", "set /host/interfaces/2/link false",
     R"({"enumerateInstances": {"VMware_KernelIPProtocolEndpoint": 5}})", false,
     "ZMV_EthernetPort VRT:ZMV_EthernetPort:1", "OperationalStatus = {6};\n", "2 trap 18006 flags 12 status 4"},
    // The port is read when somebody asks for it.
    {"FibreChannelPort", "set /fibreChannel/0e:00.1/ports/0/state 6\nenumerate ZMV_FCHBAFCPort",
     R"({"FcHbaAdapter": {"0e:00.0": 5}})", false, "ZMV_FCHBAFCPort 5E:10:00:32", "OperationalStatus = {10};\n", ""},
    {"RaidDrive", "set /raid/0b:00.0/drives/0/status 3", R"({"readRaidDrives": {"0b:00.0": 5}})", true,
     "ZMV_VZDiskDrive D1A01", "OperationalStatus = {6};\n", "202 trap 3046 flags 16 status 3"},
    {"RaidDriveBesideSilentEnclosures", "set /raid/0b:00.0/drives/0/status 3",
     R"({"readRaidEnclosures": {"0b:00.0": 5}})", false, "ZMV_VZDiskDrive D1A01", "OperationalStatus = {6};\n",
     "202 trap 3046 flags 16 status 3"},
    {"PulledSasDriveBesideSilentRaidSets", "set /sas/14:00.0/drives/SD240004/attached false",
     R"({"readSasRaidSet": {"14:00.0": 5}})", false, "ZMV_SASDiskDrive SD240004", "", "202"},
};

void PrintTo(Breakage const& breakage, std::ostream* out)
{
    *out << breakage.name;
}

class WhileReadingsFail : public testing::TestWithParam<std::tuple<Breakage, bool>> {
protected:
    std::string eventsOfPasses()
    {
        answersOf(server, twoPasses);
        return summarizeEvents(server("alerts"));
    }

    std::string statusOf(std::string const& device)
    {
        auto const blank = device.find(' ');
        for (auto const& instance : instancesIn(server("enumerate " + device.substr(0, blank))))
            if (instance.find(device.substr(blank + 1)) != instance.npos)
                return selectProperties({"OperationalStatus"}, instance);
        return "";
    }

    // The paths of all instances but associations.
    std::set<std::string> elements()
    {
        auto paths = linesOf(answersOf(server, forEachClass("names", server)));
        std::erase_if(paths, [](auto const& path) { return !associationsIn(path).empty(); });
        return paths;
    }

    Server server{"rack-server.json"};
};

} // namespace

TEST_P(WhileReadingsFail, BrokenHardwareIsToldOnce)
{
    auto const& [breakage, fromTheStart] = GetParam();
    auto const fail = std::string("set /failures '") + breakage.failure + "'";
    if (fromTheStart)
        server(fail);
    server("subscribe");
    eventsOfPasses();
    auto const before = elements();
    server(fail);
    EXPECT_EQ(eventsOfPasses(), "");
    EXPECT_THAT(differencesOf(elements(), before), testing::IsEmpty());

    answersOf(server, breakage.breaks);
    EXPECT_EQ(eventsOfPasses(), breakage.isHidden ? "" : breakage.alert);
    if (breakage.isHidden) // nobody knows that it is well
        EXPECT_NE(statusOf(breakage.device), "OperationalStatus = {2};\n");
    else
        EXPECT_EQ(statusOf(breakage.device), breakage.status);

    server("set /failures {}");
    EXPECT_EQ(eventsOfPasses(), breakage.isHidden ? breakage.alert : "");
    EXPECT_EQ(statusOf(breakage.device), breakage.status);
    // As on a server whose readings never fail.
    EXPECT_THAT(differencesOf(instancesOfAnother(MACHINES "/rack-server.json", breakage.breaks, server),
                              instancesIn(answersOf(server, forEachClass("enumerate", server)))),
                testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Of, WhileReadingsFail, testing::Combine(testing::ValuesIn(breakages), testing::Bool()),
                         [](auto const& test) {
                             return std::get<0>(test.param).name +
                                    std::string(std::get<1>(test.param) ? "FromTheStart" : "");
                         });

INSTANTIATE_TEST_SUITE_P(On, Suite, testing::Values("rack-server.json", "blade-server.json"));

// Its end, and a port that is switched off, are events without a text: that is no fault.
TEST(HealthyServer, HasNothingToComplainOf)
{
    WarningCapture warnings;
    {
        Server server("rack-server.json");
        answersOf(server, "subscribe\npass\nset /host/interfaces/2/up false\npass");
    }
    EXPECT_THAT(warnings.takeLines(), testing::IsEmpty());
}

// Some forty, which take as much memory as all else.
TEST(Start, LeavesTheLibrariesOfUpdatesAlone)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "programs with this sanitizer load curl at once";
#endif
    Server server("rack-server.json");
    EXPECT_NE(server("names ZMV_QKInstallationService"), "");
    std::ostringstream loaded;
    loaded << std::ifstream("/proc/self/maps").rdbuf();
    EXPECT_THAT(loaded.str(), testing::HasSubstr("libZMVQKInstallerProvider"));
    for (auto const* library : {"libcurl", "libarchive", "libcrypto"})
        EXPECT_THAT(loaded.str(), testing::Not(testing::HasSubstr(library)));
}

// Each class, and of those that join others the roles and ends that tests/associations.txt lists.
TEST(AllMachines, ShowEveryClass)
{
    Server server("rack-server.json");
    server("set /raid/0b:00.0/volumes/600508B1001C17A2/spares/5 4"); // at work for a drive
    server("run 1");                                                 // the executive tells of itself while it works
    auto const service = *linesOf(server("names ZMV_QKInstallationService")).begin();
    server("invoke '" + service +
           "' InstallFromURI URI=string:http://localhost:1/p.tgz InstallOptions=uint16[]:[4] "
           "'InstallOptionValues=string[]:[\"\"]' Target=string:");
    auto const& registry = server.manager().registry();
    std::string everything;
    for (auto const& [className, nameSpace, provider, library] : registry.getPublishedClasses()) {
        auto const command = " names " + className + " --namespace " + nameSpace;
        if (registry.isA(className, "CIM_Indication") || className == "ZMV_AutoStartExecutive") // it has no instance
            continue;
        auto names = server(command);
        if (names.empty())
            names = runShell("'" CIMOM "' --machine '" MACHINES "/blade-server.json'" + command).first;
        EXPECT_FALSE(names.empty()) << "no machine has a " << className;
        everything += names;
    }
    std::ostringstream listed;
    listed << std::ifstream(ASSOCIATIONS).rdbuf();
    EXPECT_THAT(associationsIn(everything), testing::ContainerEq(linesOf(listed.str())));
}
