// The flash plug-in of the tests' packages. It logs its arguments and does what the server's file "/etc/flasher" says:
// "return 3", "throw", "crash", which takes its process along, or "work" for as long as that stands there.
#include "tools.h"

#include <host.h>

#include <chrono>
#include <csignal>
#include <fstream>
#include <stdexcept>
#include <string_view>
#include <thread>

namespace {

void logArguments(int count, char** arguments)
{
    std::ofstream log(host::path("/var/tlv/Component.log"));
    for (int i = 0; arguments[i]; ++i) {
        log << arguments[i] << '\n';
        if (i > 0 && arguments[i - 1] == std::string_view("-u"))
            log << std::ifstream(arguments[i]).rdbuf();
        if (arguments[i] == std::string_view("-d"))
            std::ofstream(arguments[i + 1]) << std::string(200, 'd') << "\nend";
    }
    log << count << " arguments" << std::endl;
}

} // namespace

extern "C" int esxi_flash(int count, char** arguments)
{
    logArguments(count, arguments);
    std::string order = "work";
    int answer = 0;
    while (order == "work") {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        order = "return";
        std::ifstream(host::path("/etc/flasher")) >> order >> answer;
    }
    if (order == "crash")
        std::raise(SIGKILL);
    if (order == "throw")
        throw std::runtime_error("no device");
    return answerOfTools(answer);
}
