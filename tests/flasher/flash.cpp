// The flash plug-in of the tests' packages. It logs its arguments and does what the server's file "/etc/flasher" says:
// "return 3", "throw", "exit", "kill", which ends the object manager, or "work" for as long as that stands there. The
// programs that it starts are at the device, too.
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

void logArguments(std::string const& root, int count, char** arguments)
{
    std::ofstream log(root + "/var/tlv/Component.log");
    for (int i = 0; arguments[i]; ++i) {
        log << arguments[i] << '\n';
        if (i > 0 && arguments[i - 1] == std::string_view("-u"))
            log << std::ifstream(arguments[i]).rdbuf();
        if (arguments[i] == std::string_view("-d"))
            std::ofstream(arguments[i + 1]) << std::string(200, 'd') << "\nend";
    }
    log << count << " arguments" << std::endl;
}

pid_t parentOf(pid_t process)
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
    auto const root = std::string(arguments[2]) + "/../../../.."; // of the server
    int const device = open((root + "/etc/device").c_str(), O_CREAT | O_RDWR, 0600);
    if (flock(device, LOCK_EX | LOCK_NB) != 0)
        return 6; // an earlier update is still at it
    logArguments(root, count, arguments);
    for (int const signal : {SIGHUP, SIGINT, SIGTERM})
        kill(getpid(), signal); // as when a service is stopped: the object manager waits for the plug-in
    std::string order = "work";
    int answer = 0;
    while (order == "work") {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        order = "return";
        std::ifstream(root + "/etc/flasher") >> order >> answer;
    }
    if (order == "exit")
        std::exit(0);
    if (order == "kill") // as the last step of an update of the object manager
        return system(("kill -KILL " + std::to_string(parentOf(getppid())) + " && sleep 0.3 && touch '" + root +
                       "/etc/restarted'")
                          .c_str());
    if (order == "throw")
        throw std::runtime_error("no device");
    return answerOfTools(answer);
}
