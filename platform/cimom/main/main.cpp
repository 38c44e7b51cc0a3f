#include "commands.h"

#include <Logger.h>
#include <Machine.h>

#include <fstream>
#include <iostream>

namespace {

namespace fs = std::filesystem;

void logTo(std::string const& file)
{
    auto const stream = std::make_shared<std::ofstream>(file, std::ios::app);
    if (!*stream)
        throw std::runtime_error(file + ": can't be written");
    Logger::setSink([stream](Logger::Level level, std::string const& source, std::string const& text) {
        constexpr char const* names[] = {"info", "warn", "error"};
        *stream << names[static_cast<int>(level)] << ' ' << source << ": " << text << std::endl;
    });
}

} // namespace

int main(int count, char** arguments)
{
    std::vector<std::string> words(arguments + 1, arguments + count);
    std::map<std::string, std::string> options = {{"--machine", ""}, {"--root", ""}, {"--log", ""}};
    while (words.size() > 1 && options.contains(words[0])) {
        options[words[0]] = words[1];
        words.erase(words.begin(), words.begin() + 2);
    }
    if (words.empty()) {
        std::cerr << "cimom [--machine FILE] [--root DIR] [--log FILE] COMMAND...\n" << cimom::usage();
        return 1;
    }
    try {
        if (!options["--log"].empty())
            logTo(options["--log"]);
        auto& machine = machine::Machine::current();
        if (options["--machine"].empty())
            machine.start(machine::Json::object(), options["--root"]);
        else
            machine.start(fs::path(options["--machine"]), options["--root"]);
        cimom::ObjectManager manager(fs::read_symlink("/proc/self/exe").parent_path() / "plugins");
        if (words[0] != "-")
            return cimom::run(manager, words, std::cout) ? 0 : 1;
        bool succeeded = true;
        for (std::string line; std::getline(std::cin, line);)
            succeeded &= cimom::run(manager, line, std::cout);
        return succeeded ? 0 : 1;
    } catch (std::exception const& error) {
        std::cerr << "error: " << error.what() << '\n';
        return 1;
    }
}
