// The flash plug-in of the packages that the tests install. It logs its arguments, and then follows the instruction in
// the file "/etc/flasher" of the simulated server:
// - "return 3" returns the number 3.
// - "throw" throws an exception.
// - "exit" ends the process of the plug-in.
// - "kill" kills the object manager.
// - "work" waits until the file contains a different instruction.
// An empty file means "return 0".
#include "tools.h"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

void logArgumentsAndWriteDiscoveryData(std::string const& serverRoot, int count, char** arguments)
{
    std::ofstream log(serverRoot + "/var/tlv/Component.log");
    for (int i = 0; arguments[i]; ++i) {
        log << arguments[i] << '\n';
        if (i > 0 && arguments[i - 1] == std::string_view("-u"))
            log << std::ifstream(arguments[i]).rdbuf();
        if (arguments[i] == std::string_view("-d"))
            std::ofstream(arguments[i + 1]) << std::string(200, 'd') << "\nend";
    }
    log << count << " arguments" << std::endl;
}

pid_t getParentProcess(pid_t process)
{
    std::ifstream status("/proc/" + std::to_string(process) + "/stat");
    std::string number, name, state;
    pid_t parent = 0;
    status >> number >> name >> state >> parent;
    return parent;
}

} // namespace

extern "C" int esxi_flash(int count, char** arguments)
{
    // The package is unpacked in a folder below "/tmp/tlv/ZMVQKInstaller" of the simulated server.
    auto const serverRoot = std::string(arguments[2]) + "/../../../..";
    // Lock a file, as a real plug-in would lock the device that it updates. Programs that the plug-in starts inherit
    // the lock.
    int const device = open((serverRoot + "/etc/device").c_str(), O_CREAT | O_RDWR, 0600);
    if (flock(device, LOCK_EX | LOCK_NB) != 0)
        return 6; // The plug-in of an earlier update, or a program that it has started, is still running.
    logArgumentsAndWriteDiscoveryData(serverRoot, count, arguments);
    // A service manager that stops the object manager may send these signals to the plug-in, too. The signals must not
    // end the plug-in.
    for (int const signal : {SIGHUP, SIGINT, SIGTERM})
        kill(getpid(), signal);
    std::string instruction = "work";
    int result = 0;
    while (instruction == "work") {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        instruction = "return";
        std::ifstream(serverRoot + "/etc/flasher") >> instruction >> result;
    }
    if (instruction == "exit")
        std::exit(0);
    // Kill the object manager. A package that updates the object manager may do this in its last step.
    if (instruction == "kill")
        return system(("kill -KILL " + std::to_string(getParentProcess(getppid())) + " && sleep 0.3 && touch '" +
                       serverRoot + "/etc/restarted'")
                          .c_str());
    if (instruction == "throw")
        throw std::runtime_error("no device");
    return returnThroughLibrary(result);
}
