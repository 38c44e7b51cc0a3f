// The fixture of a provider's tests: a simulated server, the provider's passes and what it publishes. In CMakeLists.txt
// zmv_provider_test names the plug-ins of the server.
//
//     class Fans : public ProviderTest {
//     protected:
//         Fans() : ProviderTest("ZMVFan", rack) {}
//     };
//
//     TEST_F(Fans, RaiseAnAlertWhenTheyFail)
//     {
//         server("subscribe");
//         setStates("Fan 1", 16);
//         EXPECT_EQ(eventsOfPass(), "3 trap 6036 flags 16");
//     }
#pragma once

#include "Server.h"
#include "answers.h"
#include "shell.h"

#include <gmock/gmock.h>

#include <fstream>
#include <map>

// What the commands print in a process of their own. The next one finds the server's files and the memory of its BMC as
// this one leaves them.
inline std::string runAnew(machine::Json const& facts, std::string const& commands)
{
    auto const root = machine::Machine::current().getRootFolder();
    std::ofstream(root / "machine.json") << facts;
    std::ofstream(root / "commands") << commands;
    auto const [output, status] =
        runShell("cd '" + root.string() + "' && '" CIMOM "' --machine machine.json --root server - <commands");
    EXPECT_EQ(status, 0) << output;
    return output;
}

class ProviderTest : public testing::Test {
protected:
    // The machine is a description of machines/ or the facts themselves.
    ProviderTest(std::string provider, auto const& machine) : server(machine), _provider(std::move(provider)) {}

    void setStates(std::string const& sensor, int states)
    {
        EXPECT_EQ(server("set '/bmc/sensors/" + sensor + "/states' " + std::to_string(states)), "");
    }

    std::string alertsOfPass()
    {
        EXPECT_EQ(server("pass " + _provider), _provider + ": return = 0;\n");
        return server("alerts");
    }
    std::string eventsOfPass() { return findEvents(alertsOfPass()); }

    std::string published(std::string const& className) { return server("enumerate " + className); }

    // The path of an instance of a class, counted from 0.
    std::string path(std::string const& className, int number = 0)
    {
        std::istringstream lines(server("names " + className));
        std::string line;
        for (int i = 0; i <= number; ++i)
            std::getline(lines, line);
        return line;
    }

    int countOf(std::string const& className) { return count("instance of", published(className)); }

    // What all associations of an object lead to: "1 ComputerSystem, 2 Fan".
    std::string associatedWith(std::string const& object)
    {
        std::map<std::string, int> classes;
        std::istringstream lines(server("associators " + object));
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("instance of "))
                ++classes[line.substr(line.find('_') + 1, line.size() - line.find('_') - 3)];
        }
        std::string text;
        for (auto const& [name, number] : classes)
            text += (text.empty() ? "" : ", ") + std::to_string(number) + ' ' + name;
        return text;
    }

    // How many instances the provider publishes of its classes, of those only where that has changed since the last
    // call: "1 FanCollection, 3 Fan FanModule".
    std::string newCounts()
    {
        std::map<size_t, std::string> classes;
        for (auto const& [className, nameSpace, provider, library] :
             server.manager().registry().getPublishedClasses()) {
            if (provider != _provider)
                continue;
            auto const now = server.manager().enumerateInstanceNames({}, {nameSpace, className}).objects.size();
            if (std::exchange(_counts[className], now) != now)
                classes[now] += ' ' + className.substr(className.find('_') + 1);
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
