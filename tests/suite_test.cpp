// Tests of all providers together, on the simulated servers in the folder machines/.
#include "Clock.h"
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

std::set<std::string> getLines(std::string const& text)
{
    std::istringstream stream(text);
    std::set<std::string> lines;
    for (std::string line; std::getline(stream, line);)
        lines.insert(line);
    return lines;
}

// Splits printed instances into single instances. Leaves out all properties that contain a time, and the instances that
// count the checks of the hardware.
std::set<std::string> parseInstances(std::string const& text)
{
    std::istringstream lines(text);
    std::set<std::string> instances;
    std::string instance;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("instance of "))
            instance.clear();
        if (line.find("Time") == line.npos)
            instance += line + '\n';
        if (line == "};" && !instance.starts_with("instance of ZMV_ExecutiveStatus "))
            instances.insert(instance);
    }
    return instances;
}

std::vector<std::string> getDifferences(std::set<std::string> const& left, std::set<std::string> const& right)
{
    std::vector<std::string> differences;
    std::ranges::set_symmetric_difference(left, right, std::back_inserter(differences));
    return differences;
}

// Executes the commands, which are separated by line breaks, and returns their output.
std::string runCommands(Server& server, std::string const& commands)
{
    std::istringstream lines(commands);
    std::string output;
    for (std::string line; std::getline(lines, line);)
        output += server(line);
    return output;
}

// Commands that print all instances.
constexpr char const* enumerateAll = R"(enumerate CIM_ManagedElement
                                        enumerate association
                                        enumerate CIM_ManagedElement --namespace root/cimv2)";

// Finds the associations among the given paths of instances. Returns the class of each association, with the roles and
// classes of its ends: "ZMV_SystemFan GroupComponent=ZMV_ComputerSystem PartComponent=ZMV_Fan". The roles are sorted.
std::set<std::string> describeAssociations(std::string const& paths)
{
    std::set<std::string> associations;
    for (auto const& line : getLines(paths)) {
        auto const path = cimom::toPath(line);
        std::set<std::string> ends;
        for (auto const& [role, value] : path.keys)
            if (auto const* const end = value.as<cimom::ObjectPath>())
                ends.insert(" " + role.text + "=" + end->className.text);
        if (!ends.empty())
            associations.insert(std::accumulate(ends.begin(), ends.end(), path.className.text));
    }
    return associations;
}

class AssociationTest : public testing::TestWithParam<char const*> {};

} // namespace

TEST_P(AssociationTest, LeadsFromEachEndToOtherEnd)
{
    Server server(GetParam());
    EXPECT_THAT(getLines(server("pass")), testing::Each(testing::EndsWith(": return = 0;")));
    std::map<std::string, std::set<std::string>> associatedPaths;
    auto const getAssociatedPaths = [&](std::string const& path) {
        auto const [entry, isNew] = associatedPaths.try_emplace(path);
        if (isNew)
            entry->second = getLines(server("associatornames " + path));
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
                auto otherEnds = ends;
                std::erase(otherEnds, end);
                EXPECT_THAT(getAssociatedPaths(end), IsSupersetOf(otherEnds)) << toText(path);
            }
        }
    }
}

// If a provider can't be loaded, the object manager rejects all requests of other providers that concern it. One of
// these requests is the executive's search for the providers that it has to call.
TEST(ExecutiveTest, ChecksOtherProvidersIfOneCantBeLoaded)
{
    auto const plugins = machine::Machine::current().getRootFolder() / "plug-ins";
    std::filesystem::create_directory(plugins);
    for (auto const& file : std::filesystem::directory_iterator(PLUGINS))
        if (file.path().filename() != "libZMVFcHbaProvider.so")
            std::filesystem::create_symlink(file, plugins / file.path().filename());
    Server server("rack-server.json", plugins);
    std::set<std::string> expected;
    for (auto const* autostart : server.manager().registry().findPublishedSubclasses("root/vrt", "ZMV_AutoStart"))
        if (autostart->provider != "ZMVExecutive" && autostart->provider != "ZMVFCHBA")
            expected.insert("//rack1/root/vrt:ZMV_ExecutiveStatus.ProviderName=\"" + autostart->provider + "\"");
    server("names ZMV_Fan"); // starts the executive
    server("wait 60");
    EXPECT_EQ(getLines(server("names ZMV_ExecutiveStatus")), expected);
    EXPECT_THAT(server("enumerate ZMV_ComputerSystem"), testing::HasSubstr("\"ZMV_FanCollection\""));
}

// Twenty clients request instances of all classes. Meanwhile, parts of the server fail and recover, and some parts
// can't be read for a moment. Afterwards, all instances must be the same as at the start.
TEST(ClientTest, CanSendRequestsWhileHardwareChanges)
{
    Server server("rack-server.json");
    server("subscribe");
    auto const& classes = server.manager().registry().getPublishedClasses();
    auto const runPassesAndGetInstances = [&] {
        server("wait 130"); // The memory is checked every two minutes.
        for (int i = 0; i < 3; ++i)
            server("pass");
        return parseInstances(runCommands(server, enumerateAll));
    };
    auto const initialInstances = runPassesAndGetInstances();

    constexpr int rounds = 2;
    std::atomic<int> activeClients = 20;
    std::vector<std::jthread> clients;
    for (size_t client = 0; client < 20; ++client)
        clients.emplace_back([&, client] {
            for (size_t i = 0; i < rounds * classes.size() / 20; ++i) {
                auto const& entry = classes[(client + i * 20) % classes.size()];
                auto const paths = getLines(server("names " + entry.className + " --namespace " + entry.nameSpace));
                if (!paths.empty())
                    server((i % 2 ? "associators " : "get ") + *paths.begin());
            }
            --activeClients;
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
    while (activeClients > 0) {
        for (auto const& [field, value] : changes) {
            auto const originalValue = server(std::string("show '") + field + "'");
            EXPECT_EQ(server("set '" + std::string(field) + "' '" + value + "'"), "");
            server("pass");
            server("set '" + std::string(field) + "' '" +
                   (originalValue.starts_with("error") ? "null" : originalValue) + "'");
        }
    }
    clients.clear();
    EXPECT_THAT(getDifferences(initialInstances, runPassesAndGetInstances()), testing::IsEmpty());
}

namespace {

// The memory and the event log are only checked every two minutes.
constexpr char const* twoPasses = "wait 121\npass\nwait 121\npass\n";

// Starts a second server in a new process, executes the commands there, and returns all instances of the second server.
std::set<std::string> runNewServerAndGetInstances(std::filesystem::path const& machine, std::string const& commands)
{
    auto const file = machine::Machine::current().getRootFolder() / "commands";
    std::ofstream(file) << "pass\n" << commands << '\n' << twoPasses << enumerateAll;
    auto const [output, status] =
        runShell("'" CIMOM "' --machine '" + machine.string() + "' - <'" + file.string() + "'");
    EXPECT_EQ(status, 0) << output;
    return parseInstances(output);
}

struct Change {
    char const* name;
    char const* machine;
    char const* commands; // separated by line breaks
};

// Changes of the hardware. Some of them add or remove parts, others change properties or associations of parts.
Change const changes[] = {
    {"SasSpareDriveReplacesMember", "rack-server.json",
     R"(set /sas/14:00.0/volumes/0/members '["SD240001", "SD240003"]'
        set /sas/14:00.0/volumes/0/spares '[]')"},
    {"SasVolumeAndItsFirstSpareDriveAreAdded", "rack-server.json",
     R"(set /sas/03:00.0/volumes '{"4": {"type": 2, "megabytes": 70000, "members": ["SS240001"]}}'
        pass
        set /sas/03:00.0/volumes/4/spares '["SD240005"]')"},
    {"SasEnclosureIsAdded", "rack-server.json",
     R"(set /sas/03:00.0/enclosures '{"BX9": {"address": "502005E000000900", "port": "1E", "bays": 4, "fans": [2]}}')"},
    {"RaidDriveIsReplaced", "rack-server.json",
     R"(set /raid/0b:00.0/drives/0 null
        pass
        set /raid/0b:00.0/drives/11 '{"box": 1, "bay": 1, "paths": ["1I"], "serialNumber": "D1A12"}'
        set /raid/0b:00.0/volumes/600508B1001C17A1/data [1,11])"},
    {"RaidPathFails", "rack-server.json", R"(set /raid/0b:00.0/drives/0/paths '[{"port": "1I", "status": 5}]')"},
    {"RaidVolumeIsDeleted", "rack-server.json", "set /raid/0b:00.0/volumes/600508B1001C17A1 null"},
    {"RaidVolumeIsAdded", "rack-server.json",
     R"(set /raid/0b:00.0/volumes/0NEW '{"tolerance": 1, "data": [10], "totalBlocks": 3145728}')"},
    {"RaidVolumeLosesItsCache", "rack-server.json", "set /raid/06:00.0/volumes/600508B1001C17B1/relatedLUN null"},
    {"ManagementProcessorGetsNewAddressAndName", "rack-server.json",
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

class HardwareChangeTest : public testing::TestWithParam<Change> {};

} // namespace

TEST_P(HardwareChangeTest, LeadsToSameInstancesAsRestart)
{
    Server server(GetParam().machine);
    server("pass");
    runCommands(server, GetParam().commands);
    runCommands(server, twoPasses);
    auto const changed = machine::Machine::current().getRootFolder() / "changed.json";
    std::ofstream(changed) << server("show ''");
    EXPECT_THAT(
        getDifferences(runNewServerAndGetInstances(changed, ""), parseInstances(runCommands(server, enumerateAll))),
        testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(, HardwareChangeTest, testing::ValuesIn(changes),
                         [](auto const& test) { return test.param.name; });

namespace {

// A hardware fault that occurs while a reading operation fails. Some faults can't be detected without this operation.
struct Fault {
    char const* name;
    char const* commands; // commands that cause the fault, separated by line breaks
    char const* failure;  // value of the section "failures" that makes the reading operation fail
    bool isHidden;        // true if the fault can only be detected with this operation
    char const* device;   // the class of the faulty device, a space, and a string that only this instance contains
    char const* status;   // of the faulty device
    char const* alert;
};

Fault const faults[] = {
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
    // Like each pass, the command "enumerate" makes the provider read the state of the port.
    {"FibreChannelPort", "set /fibreChannel/0e:00.1/ports/0/state 6\nenumerate ZMV_FCHBAFCPort",
     R"({"FcHbaAdapter": {"0e:00.0": 5}})", false, "ZMV_FCHBAFCPort 5E:10:00:32", "OperationalStatus = {10};\n", ""},
    {"RaidDrive", "set /raid/0b:00.0/drives/0/status 3", R"({"readRaidDrives": {"0b:00.0": 5}})", true,
     "ZMV_VZDiskDrive D1A01", "OperationalStatus = {6};\n", "202 trap 3046 flags 16 status 3"},
    {"RaidDriveWithUnreadableEnclosures", "set /raid/0b:00.0/drives/0/status 3",
     R"({"readRaidEnclosures": {"0b:00.0": 5}})", false, "ZMV_VZDiskDrive D1A01", "OperationalStatus = {6};\n",
     "202 trap 3046 flags 16 status 3"},
    {"RemovedSasDriveWithUnreadableVolumes", "set /sas/14:00.0/drives/SD240004/attached false",
     R"({"readSasRaidSet": {"14:00.0": 5}})", false, "ZMV_SASDiskDrive SD240004", "", "202"},
};

void PrintTo(Fault const& fault, std::ostream* out)
{
    *out << fault.name;
}

class HardwareFaultTest : public testing::TestWithParam<std::tuple<Fault, bool>> {
protected:
    std::string runPassesAndGetEvents()
    {
        runCommands(server, twoPasses);
        return summarizeEvents(server("alerts"));
    }

    // Returns the status of a device. `classAndText` is the class of the device, a space, and a string that only the
    // instance of this device contains: "ZMV_Fan VRT:ZMV_Fan:1".
    std::string getStatus(std::string const& classAndText)
    {
        auto const blank = classAndText.find(' ');
        for (auto const& instance : parseInstances(server("enumerate " + classAndText.substr(0, blank))))
            if (instance.find(classAndText.substr(blank + 1)) != instance.npos)
                return selectProperties({"OperationalStatus"}, instance);
        return "";
    }

    // Returns the paths of all instances except associations.
    std::set<std::string> getElementPaths()
    {
        return getLines(server("names CIM_ManagedElement") + server("names CIM_ManagedElement --namespace root/cimv2"));
    }

    Server server{"rack-server.json"};
};

} // namespace

TEST_P(HardwareFaultTest, IsReportedOnceDespiteFailedReadings)
{
    auto const& [fault, failsFromStart] = GetParam();
    auto const failCommand = std::string("set /failures '") + fault.failure + "'";
    if (failsFromStart)
        server(failCommand);
    server("subscribe");
    runPassesAndGetEvents();
    auto const pathsBeforeFault = getElementPaths();
    server(failCommand);
    EXPECT_EQ(runPassesAndGetEvents(), "");
    EXPECT_THAT(getDifferences(getElementPaths(), pathsBeforeFault), testing::IsEmpty());

    runCommands(server, fault.commands);
    EXPECT_EQ(runPassesAndGetEvents(), fault.isHidden ? "" : fault.alert);
    if (fault.isHidden) // The status may be unknown, but must not be OK.
        EXPECT_NE(getStatus(fault.device), "OperationalStatus = {2};\n");
    else
        EXPECT_EQ(getStatus(fault.device), fault.status);

    server("set /failures {}");
    EXPECT_EQ(runPassesAndGetEvents(), fault.isHidden ? fault.alert : "");
    EXPECT_EQ(getStatus(fault.device), fault.status);
    // All instances must be the same as on a server on which no reading has failed.
    EXPECT_THAT(getDifferences(runNewServerAndGetInstances(MACHINES "/rack-server.json", fault.commands),
                               parseInstances(runCommands(server, enumerateAll))),
                testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(, HardwareFaultTest, testing::Combine(testing::ValuesIn(faults), testing::Bool()),
                         [](auto const& test) {
                             return std::get<0>(test.param).name +
                                    std::string(std::get<1>(test.param) ? "IfReadingFailsFromStart" : "");
                         });

INSTANTIATE_TEST_SUITE_P(, AssociationTest, testing::Values("rack-server.json", "blade-server.json"));

// Nobody has to start the regular checks of the hardware: the first request or subscription of a client starts them.
// While the object manager is starting, it may reject the request that starts them.
class MonitoringStartTest : public testing::TestWithParam<char const*> {};

INSTANTIATE_TEST_SUITE_P(FirstCommands, MonitoringStartTest,
                         testing::Values("subscribe", "names ZMV_ComputerSystem", "names ZMV_Fan",
                                         "set /failures '{\"enumerateInstances\": {\"ZMV_AutoStartExecutive\": 1}}'\n"
                                         "names ZMV_Fan\nwait 10\nset /failures null"));

TEST_P(MonitoringStartTest, NeedsOnlyOneClient)
{
    Server server("rack-server.json");
    runCommands(server, GetParam());
    server("wait 60");
    EXPECT_THAT(server("enumerate ZMV_ComputerSystem"), testing::HasSubstr("\"ZMV_FanCollection\""));
}

// The suite raises an event when the providers end, and another event when a network port is switched off. No alerts
// are sent for these two events, because the catalogue doesn't contain them. This is intended, so it must not cause a
// warning.
TEST(HealthyServerTest, LogsNoWarnings)
{
    WarningCapture warnings;
    {
        Server server("rack-server.json");
        runCommands(server, "subscribe\npass\nset /host/interfaces/2/up false\npass");
        // A server that is shutting down rejects requests. If the executive were calling the providers at that time, it
        // would log errors.
        machine::Clock::current().waitUntilAllSleep();
    }
    EXPECT_THAT(warnings.takeLines(), testing::IsEmpty());
}

// To install updates, the installer needs about forty libraries. They use as much memory as the rest of the suite, so
// they must not be loaded at the start.
TEST(InstallerStartTest, LoadsNoLibrariesForUpdates)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "programs with this sanitizer always load curl";
#endif
    Server server("rack-server.json");
    EXPECT_NE(server("names ZMV_QKInstallationService"), "");
    std::ostringstream loaded;
    loaded << std::ifstream("/proc/self/maps").rdbuf();
    EXPECT_THAT(loaded.str(), testing::HasSubstr("libZMVQKInstallerProvider"));
    for (auto const* library : {"libcurl", "libarchive", "libcrypto"})
        EXPECT_THAT(loaded.str(), testing::Not(testing::HasSubstr(library)));
}

// Checks that each class has instances, and that the associations have the roles and ends that are listed in the file
// tests/associations.txt.
TEST(SimulatedServerTest, HasInstancesOfAllClasses)
{
    Server server("rack-server.json");
    server("set /raid/0b:00.0/volumes/600508B1001C17A2/spares/5 4"); // Spare drive 5 replaces drive 4.
    server("run 1"); // Starts the executive, which has instances only while it is running.
    auto const service = *getLines(server("names ZMV_QKInstallationService")).begin();
    server("invoke '" + service +
           "' InstallFromURI URI=string:http://localhost:1/p.tgz InstallOptions=uint16[]:[4] "
           "'InstallOptionValues=string[]:[\"\"]' Target=string:");
    auto const& registry = server.manager().registry();
    std::string allPaths;
    for (auto const& [className, nameSpace, provider, library] : registry.getPublishedClasses()) {
        auto const command = " names " + className + " --namespace " + nameSpace;
        // Alerts and the class ZMV_AutoStartExecutive have no instances.
        if (registry.isA(className, "CIM_Indication") || className == "ZMV_AutoStartExecutive")
            continue;
        auto names = server(command);
        if (names.empty())
            names = runShell("'" CIMOM "' --machine '" MACHINES "/blade-server.json'" + command).first;
        EXPECT_FALSE(names.empty()) << "no simulated server has an instance of " << className;
        allPaths += names;
    }
    std::ostringstream expectedAssociations;
    expectedAssociations << std::ifstream(ASSOCIATIONS).rdbuf();
    EXPECT_THAT(describeAssociations(allPaths), testing::ContainerEq(getLines(expectedAssociations.str())));
}
