// A simulated server with the object manager on it, asked by the commands of cimom:
//
//     Server server("rack-server.json");
//     server("set '/bmc/sensors/Fan 1/states' 256");
//     EXPECT_EQ(server("pass ZMVFan"), "ZMVFan: return = 0;\n");
#pragma once

#include <Machine.h>
#include <commands.h>

#include <sstream>

class Server {
public:
    // A description of machines/, or the facts themselves.
    explicit Server(char const* machine, std::filesystem::path const& plugins = PLUGINS)
        : _manager((machine::Machine::current().start(std::filesystem::path(MACHINES) / machine), plugins))
    {
    }
    explicit Server(machine::Json const& facts, std::filesystem::path const& plugins = PLUGINS)
        : _manager((machine::Machine::current().start(facts), plugins))
    {
    }

    // What a command prints; of a failure the line that begins with "error". May be called on several threads.
    std::string operator()(std::string const& command)
    {
        std::ostringstream output;
        cimom::runCommandLine(_manager, command, output);
        return output.str();
    }

    cimom::ObjectManager& manager() { return _manager; }

private:
    cimom::ObjectManager _manager;
};
