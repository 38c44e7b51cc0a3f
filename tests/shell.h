#pragma once

#include <cstdio>
#include <string>
#include <sys/wait.h>
#include <utility>

// Runs a shell command. Returns what it prints, and its exit status.
inline std::pair<std::string, int> runShell(std::string const& command)
{
    auto* const output = popen(command.c_str(), "r");
    std::string text;
    for (int character = 0; (character = fgetc(output)) != EOF;)
        text += static_cast<char>(character);
    return {text, WEXITSTATUS(pclose(output))};
}
