// Where updates are installed. Anybody can write to "/tmp", so what stands there already is not trusted: folders must
// be the installer's own, files are made anew.
#pragma once

#include "File.h"
#include "Logger.h"

#include <cstdint>
#include <string>

namespace ZMV {

// The package's libraries while its plug-in runs.
inline constexpr char const* libraryFolder = "/var/tlv/lib";

// Makes the folders that are missing, removes what an interrupted job has left, and locks them: they are for one job at
// a time, whatever object manager it belongs to. Null while another one has them. Refuses the request when others than
// this process could change what stands in one of them, or when there can't be one. The log tells which and why.
File takeWorkFolders(Logger const& logger);

// What a job works with.
struct JobFiles {
    JobFiles(std::string const& address, uint32_t number);

    void prepare() const; // nothing of an earlier run may count as a result
    void cleanUp() const; // only the results stay
    void removeResults() const;

    std::string package; // named after the address
    std::string unpacked;
    std::string use;       // what the client hands to the plug-in
    std::string discovery; // a result: what the plug-in has found
    std::string status;    // a result: what it has told of its work
};

// Empty files that tell whoever watches them how far the job is.
namespace marker {
inline constexpr char const* threadAttached = "/tmp/threadAttached";
inline constexpr char const* downloadDone = "/tmp/downloadDone";
inline constexpr char const* executionDone = "/tmp/executionDone";
inline constexpr char const* cancelRequested = "/tmp/cancelRequested";

void put(char const* name);
void remove(char const* name);
} // namespace marker

} // namespace ZMV
