#pragma once

#include "raid.h"

#include <string>
#include <vector>

enum class RilexPhysicalPathStatusEnum : uint32_t { unknown, active = 2, passive = 3, error = 5, notConfigured = 6 };

// A connection between the controller and a drive or an enclosure.
class RilexPhysicalPath {
public:
    explicit RilexPhysicalPath(host::RaidPath const& record) : _record(record) {}

    std::string getPort() const; // "1I", or "1E" at an external port
    int getBox() const { return _record.box; }
    RilexPhysicalPathStatusEnum getStatus() const { return RilexPhysicalPathStatusEnum(_record.status); }
    // The same connection when its controller lists it no more.
    RilexPhysicalPath lost() const;

    // The same connection, whatever its status.
    friend bool operator==(RilexPhysicalPath const& one, RilexPhysicalPath const& other)
    {
        return one._record.port == other._record.port && one._record.box == other._record.box;
    }

private:
    host::RaidPath _record;
};

bool isPortInPaths(std::string const& port, std::vector<RilexPhysicalPath> const& paths);

// "1I,2I"
std::string pathsToPortStr(std::vector<RilexPhysicalPath> const& paths);

// "Port: 1I Box: 1 Bay: 3,Port: 2I Box: 1 Bay: 3"; a bay below 0 is none.
std::string pathsToUserStr(std::vector<RilexPhysicalPath> const& paths, int bay);
