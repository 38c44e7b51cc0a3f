// A simulated server with an object manager. Executes the same commands as the program cimom:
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
    // `machine` is the name of a file in machines/.
    explicit Server(char const* machine, std::filesystem::path const& plugins = PLUGINS)
        : _manager((machine::Machine::current().start(std::filesystem::path(MACHINES) / machine), plugins))
    {
    }

    // `description` has the same fields as the files in machines/.
    explicit Server(machine::Json const& description, std::filesystem::path const& plugins = PLUGINS)
        : _manager((machine::Machine::current().start(description), plugins))
    {
    }

    // Executes a command and returns its output. If the command fails, the output contains a line that begins with
    // "error". However, if a pass only returns a failure, the output contains the return value instead, for example
    // "ZMVFan: return = 1;". Several threads can execute commands at the same time.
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
