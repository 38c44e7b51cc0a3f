#include "commands.h"

#include <Logger.h>
#include <Machine.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <fstream>
#include <iostream>
#include <poll.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

std::atomic<bool> hasReceivedSignal = false;

// Returns whether the standard output is a pipe or a terminal whose other end has been closed.
bool isOutputClosed()
{
    pollfd output = {STDOUT_FILENO, 0, 0};
    return poll(&output, 1, 0) > 0;
}

// Lets the program end normally when it receives a signal, so that it removes its temporary files. A second signal of
// the same kind ends the program immediately. Signals that are already ignored, for example because the program was
// started with nohup, stay ignored.
void handleSignals()
{
    struct sigaction action = {};
    action.sa_handler = [](int) { hasReceivedSignal = true; };
    action.sa_flags = SA_RESETHAND;
    for (int const signal : {SIGINT, SIGTERM, SIGHUP})
        if (struct sigaction oldAction; sigaction(signal, nullptr, &oldAction) == 0 && oldAction.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    std::signal(SIGPIPE, SIG_IGN);
}

void writeLogTo(std::string const& file)
{
    auto const stream = std::make_shared<std::ofstream>(file, std::ios::app);
    if (!*stream)
        throw std::runtime_error(file + ": can't be written");
    Logger::setSink([stream](Logger::Level level, std::string const& source, std::string const& text) {
        constexpr char const* names[] = {"info", "warn", "error"};
        stream->clear(); // Tries again after an error: the disk may have been full before.
        *stream << names[static_cast<int>(level)] << ' ' << source << ": " << text << std::endl;
    });
}

// Removes the options that apply to the whole program, such as "--log", from the words of the command line, and returns
// their values. These options can be before or after the command. The options of single commands stay.
std::map<std::string, std::string> takeProgramOptions(std::vector<std::string>& words)
{
    std::map<std::string, std::string> options = {{"--machine", ""}, {"--root", ""}, {"--log", ""}};
    auto const isOption = [&](std::string const& word) { return options.contains(word); };
    for (auto option = words.begin(); (option = std::find_if(option, words.end(), isOption)) != words.end();) {
        if (option + 1 == words.end())
            throw std::runtime_error(*option + " needs a value");
        options[*option] = option[1];
        option = words.erase(option, option + 2);
    }
    return options;
}

// Executes the command that is written on the command line. If one of its words is "-", reads commands from the
// standard input instead, and adds the remaining words to each command as options. Returns false if there was an error.
bool runCommands(std::vector<std::string> words)
{
    cimom::ObjectManager manager(fs::read_symlink("/proc/self/exe").parent_path() / "plugins");
    if (std::erase(words, "-") == 0)
        return cimom::runCommand(manager, words, std::cout, std::cerr);
    bool hasSucceeded = true;
    for (std::string line; !cimom::isInterrupted() && std::cout && std::getline(std::cin, line);)
        hasSucceeded &= cimom::runCommandLine(manager, line, std::cout, words);
    return hasSucceeded;
}

} // namespace

int main(int count, char** arguments)
{
    handleSignals();
    cimom::isInterrupted = [] { return hasReceivedSignal || isOutputClosed(); };
    try {
        std::vector<std::string> words(arguments + 1, arguments + count);
        auto options = takeProgramOptions(words);
        if (words.empty() && count > 1)
            words.push_back("run");
        if (words.empty() || words[0] == "help" || words[0] == "--help" || words[0] == "-h") {
            std::cout << arguments[0] << " [--machine FILE] [--root DIR] [--log FILE] COMMAND...\n"
                      << cimom::getUsage();
            return words.empty();
        }
        if (!options["--log"].empty())
            writeLogTo(options["--log"]);
        auto& machine = machine::Machine::current();
        if (options["--machine"].empty())
            machine.start(machine::Json::object(), options["--root"]);
        else
            machine.start(fs::path(options["--machine"]), options["--root"]);
        bool const hasSucceeded = runCommands(words);
        if (!std::cout.flush() && !isOutputClosed())
            throw std::runtime_error("the output can't be written");
        return hasSucceeded && std::cout ? 0 : 1;
    } catch (std::exception const& error) {
        std::cerr << "error: " << error.what() << '\n';
        return 1;
    }
}
