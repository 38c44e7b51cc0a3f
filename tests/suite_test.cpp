// All plug-ins together, on the machines that the README shows.
#include "Server.h"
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
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().published()) {
        for (auto const& path :
             server.manager().enumerateInstanceNames({}, {nameSpace, className}).all<cimom::ObjectPath>()) {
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
    auto const& classes = server.manager().registry().published();
    auto const settle = [&] {
        server("wait 130"); // the memory looks again
        for (int i = 0; i < 3; ++i)
            server("pass");
        std::multiset<std::string> everything; // but for the time, and what the executive has done
        for (auto const& [className, nameSpace, provider, library] : classes) {
            std::istringstream lines(server("enumerate " + className + " --namespace " + nameSpace));
            std::string instance;
            for (std::string line; std::getline(lines, line);) {
                if (line.find("Time") == line.npos)
                    instance += line + '\n';
                if (line == "};" && !instance.starts_with("instance of ZMV_ExecutiveStatus"))
                    everything.insert(std::exchange(instance, {}));
            }
        }
        return everything;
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
    auto const after = settle();
    std::vector<std::string> differences;
    std::ranges::set_symmetric_difference(before, after, std::back_inserter(differences));
    EXPECT_THAT(differences, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(On, Suite, testing::Values("rack-server.json", "blade-server.json"));

// Each class, and of those that join others the roles and ends that tests/associations.txt lists.
TEST(AllMachines, ShowEveryClass)
{
    Server server("rack-server.json");
    server("run 1"); // the executive tells of itself while it works
    auto const service = *linesOf(server("names ZMV_QKInstallationService")).begin();
    server("invoke '" + service +
           "' InstallFromURI URI=string:http://localhost:1/p.tgz InstallOptions=uint16[]:[4] "
           "'InstallOptionValues=string[]:[\"\"]' Target=string:");
    auto const& registry = server.manager().registry();
    std::string everything;
    for (auto const& [className, nameSpace, provider, library] : registry.published()) {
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
