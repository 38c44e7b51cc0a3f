#pragma once

#include "raid.h"

#include <string>
#include <vector>

enum class RilexPhysicalPathStatusEnum : uint32_t { unknown, active = 2, passive = 3, error = 5, notConfigured = 6 };

// A connection between the controller and a drive or an enclosure.
class RilexPhysicalPath {
public:
    explicit RilexPhysicalPath(host::RaidPath const& record) : _record(record) {}

    std::string getPort() const; // such as "1I", or "1E" for an external port
    int getBox() const { return _record.box; }
    RilexPhysicalPathStatusEnum getStatus() const { return RilexPhysicalPathStatusEnum(_record.status); }
    // Returns a copy with the status `error`. Use this if the controller no longer lists the connection.
    RilexPhysicalPath copyWithErrorStatus() const;

    // Returns true if both objects describe the same connection, even if its status has changed.
    friend bool operator==(RilexPhysicalPath const& first, RilexPhysicalPath const& second)
    {
        return first._record.port == second._record.port && first._record.box == second._record.box;
    }

private:
    host::RaidPath _record;
};

bool isPortInPaths(std::string const& port, std::vector<RilexPhysicalPath> const& paths);

// Returns the ports of all paths, for example "1I,2I".
std::string pathsToPortStr(std::vector<RilexPhysicalPath> const& paths);

// Describes all paths in a text like "Port: 1I Box: 1 Bay: 3,Port: 2I Box: 1 Bay: 3". Omits the bay if `bay` is
// negative.
std::string pathsToUserStr(std::vector<RilexPhysicalPath> const& paths, int bay);
