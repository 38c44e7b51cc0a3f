// The test fixture for providers. It starts a simulated server with the plug-ins that zmv_provider_test() in
// CMakeLists.txt lists, runs passes of one provider, and reads the instances that it publishes.
//
//     class FanTest : public ProviderTest {
//     protected:
//         FanTest() : ProviderTest("ZMVFan", rack) {}
//     };
//
//     TEST_F(FanTest, SendsAlertWhenFanFails)
//     {
//         server("subscribe");
//         setSensorStates("Fan 1", 16);
//         EXPECT_EQ(runPassAndGetEvents(), "3 trap 6036 flags 16");
//     }
#pragma once

#include "Server.h"
#include "clientOutput.h"
#include "shell.h"

#include <gmock/gmock.h>

#include <fstream>
#include <map>

// Runs commands in a new process and returns their output. All calls in a test share the server's files and the memory
// of its BMC, so a second call acts like a restart of the object manager.
inline std::string runInNewProcess(machine::Json const& description, std::string const& commands)
{
    auto const root = machine::Machine::current().getRootFolder();
    std::ofstream(root / "machine.json") << description;
    std::ofstream(root / "commands") << commands;
    auto const [output, status] =
        runShell("cd '" + root.string() + "' && '" CIMOM "' --machine machine.json --root server - <commands");
    EXPECT_EQ(status, 0) << output;
    return output;
}

class ProviderTest : public testing::Test {
protected:
    // `machine` is the name of a file in machines/, or a description of the server as JSON.
    ProviderTest(std::string provider, auto const& machine) : server(machine), _provider(std::move(provider)) {}

    // Sets the state of the part that a sensor monitors. The meaning of the number `states` depends on the kind of
    // sensor, and is explained in machines/README.md.
    void setSensorStates(std::string const& sensor, int states)
    {
        EXPECT_EQ(server("set '/bmc/sensors/" + sensor + "/states' " + std::to_string(states)), "");
    }

    // Runs a pass of the provider, and returns the alerts that it sends, with all their properties.
    std::string runPassAndGetAlerts()
    {
        EXPECT_EQ(server("pass " + _provider), _provider + ": return = 0;\n");
        return server("alerts");
    }
    // Runs a pass of the provider, and returns the events of its alerts with their SNMP traps. For example, the result
    // "1 trap 6039 flags 12, 5" means event 1 with a trap, and event 5 without one.
    std::string runPassAndGetEvents() { return summarizeEvents(runPassAndGetAlerts()); }

    // Returns all instances of a class, with all their properties.
    std::string enumerate(std::string const& className) { return server("enumerate " + className); }

    // Returns the path of an instance of a class. The first instance has the number 0.
    std::string getPath(std::string const& className, int number = 0)
    {
        std::istringstream lines(server("names " + className));
        std::string line;
        for (int i = 0; i <= number; ++i)
            std::getline(lines, line);
        return line;
    }

    int countInstances(std::string const& className) { return countOccurrences("instance of", enumerate(className)); }

    // Counts the instances that are associated with the instance at a path. Returns a number for each class of these
    // instances, for example "1 ComputerSystem, 2 Fan".
    std::string countAssociatedInstances(std::string const& path)
    {
        std::map<std::string, int> classes;
        std::istringstream lines(server("associators " + path));
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("instance of "))
                ++classes[line.substr(line.find('_') + 1, line.size() - line.find('_') - 3)];
        }
        std::string text;
        for (auto const& [name, number] : classes)
            text += (text.empty() ? "" : ", ") + std::to_string(number) + ' ' + name;
        return text;
    }

    // Counts the instances of each class of the provider. Returns the classes whose number has changed since the last
    // call, grouped by the new number: "1 FanCollection, 3 Fan FanModule". The first call returns all classes that have
    // instances.
    std::string getChangedInstanceCounts()
    {
        std::map<size_t, std::string> classes;
        for (auto const& [className, nameSpace, provider, library] :
             server.manager().registry().getPublishedClasses()) {
            if (provider != _provider)
                continue;
            auto const count = server.manager().enumerateInstanceNames({}, {nameSpace, className}).objects.size();
            if (std::exchange(_counts[className], count) != count)
                classes[count] += ' ' + className.substr(className.find('_') + 1);
        }
        std::string text;
        for (auto const& [number, names] : classes)
            text += (text.empty() ? "" : ", ") + std::to_string(number) + names;
        return text;
    }

    Server server;

private:
    std::string const _provider;
    std::map<std::string, size_t> _counts;
};
