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

std::atomic<bool> signalled = false;

// A pipe tells that its reader has gone, a terminal that it is closed.
bool isReaderGone()
{
    pollfd output = {STDOUT_FILENO, 0, 0};
    return poll(&output, 1, 0) > 0;
}

// What runs, ends as usual and leaves nothing behind; a second signal ends the program at once. Signals that are
// ignored already, as under nohup, stay so.
void takeSignals()
{
    struct sigaction action = {};
    action.sa_handler = [](int) { signalled = true; };
    action.sa_flags = SA_RESETHAND;
    for (int const signal : {SIGINT, SIGTERM, SIGHUP})
        if (struct sigaction given; sigaction(signal, nullptr, &given) == 0 && given.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    std::signal(SIGPIPE, SIG_IGN);
}

void logTo(std::string const& file)
{
    auto const stream = std::make_shared<std::ofstream>(file, std::ios::app);
    if (!*stream)
        throw std::runtime_error(file + ": can't be written");
    Logger::setSink([stream](Logger::Level level, std::string const& source, std::string const& text) {
        constexpr char const* names[] = {"info", "warn", "error"};
        stream->clear(); // the disk may have been full
        *stream << names[static_cast<int>(level)] << ' ' << source << ": " << text << std::endl;
    });
}

// Takes the options off the words, before the command and behind it.
std::map<std::string, std::string> takeOptions(std::vector<std::string>& words)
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

bool run(std::vector<std::string> words)
{
    cimom::ObjectManager manager(fs::read_symlink("/proc/self/exe").parent_path() / "plugins");
    if (std::erase(words, "-") == 0)
        return cimom::run(manager, words, std::cout, std::cerr);
    bool succeeded = true;
    for (std::string line; !cimom::interrupted() && std::cout && std::getline(std::cin, line);)
        succeeded &= cimom::run(manager, line, std::cout, words);
    return succeeded;
}

} // namespace

int main(int count, char** arguments)
{
    takeSignals();
    cimom::interrupted = [] { return signalled || isReaderGone(); };
    try {
        std::vector<std::string> words(arguments + 1, arguments + count);
        auto options = takeOptions(words);
        if (words.empty() && count > 1)
            words.push_back("run");
        if (words.empty() || words[0] == "help" || words[0] == "--help" || words[0] == "-h") {
            std::cout << arguments[0] << " [--machine FILE] [--root DIR] [--log FILE] COMMAND...\n" << cimom::usage();
            return words.empty();
        }
        if (!options["--log"].empty())
            logTo(options["--log"]);
        auto& machine = machine::Machine::current();
        if (options["--machine"].empty())
            machine.start(machine::Json::object(), options["--root"]);
        else
            machine.start(fs::path(options["--machine"]), options["--root"]);
        bool const succeeded = run(words);
        if (!std::cout.flush() && !isReaderGone())
            throw std::runtime_error("the output can't be written");
        return succeeded && std::cout ? 0 : 1;
    } catch (std::exception const& error) {
        std::cerr << "error: " << error.what() << '\n';
        return 1;
    }
}
