// Functions that extract parts of what the simulated object manager prints.
#pragma once

#include <set>
#include <sstream>
#include <string>
#include <utility>

// Returns the first of several printed instances.
inline std::string getFirstInstance(std::string const& instances)
{
    return instances.substr(0, instances.find("\n};\n") + 4);
}

inline int countOccurrences(std::string const& part, std::string const& text)
{
    int count = 0;
    for (auto position = text.find(part); position != text.npos; position = text.find(part, position + part.size()))
        ++count;
    return count;
}

// Returns those lines of printed instances that contain one of the given properties. Error messages are returned, too.
inline std::string selectProperties(std::set<std::string> const& properties, std::string const& instances)
{
    std::istringstream lines(instances);
    std::string selectedLines;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("error"))
            selectedLines += line + '\n';
        if (line.starts_with("    ") && properties.contains(line.substr(4, line.find(' ', 4) - 4)))
            selectedLines += line.substr(4) + '\n';
    }
    return selectedLines;
}

// Returns the event number of each printed alert. common/catalogues/events.inc explains these numbers. If an alert has
// an SNMP trap, the number and the flags of the trap follow, and then the first trap variable that contains a status:
// "2 trap 6038 flags 8, 202 trap 3046 flags 16 status 3".
inline std::string summarizeEvents(std::string const& alerts)
{
    std::istringstream lines(alerts);
    std::string events;
    bool hasStatus = false;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string name, equals, value;
        words >> name >> equals >> value;
        if (name == "EventID") {
            events += (events.empty() ? "" : ", ") + value.substr(1, value.size() - 3);
            hasStatus = false;
        }
        value = value.substr(0, value.size() - 1);
        if (name == "TrapID")
            events += " trap " + value;
        if (name == "tlvHoTrapFlags")
            events += " flags " + value;
        if (name.starts_with("tlv") && name.ends_with("Status") && !std::exchange(hasStatus, true))
            events += " status " + value;
    }
    return events;
}
