// The files and folders that an installation job uses. Any user can write to "/tmp", so nothing that already exists
// there is trusted: a folder must belong to the user of the object manager, and an existing file is deleted and created
// again.
#pragma once

#include "File.h"
#include "Logger.h"

#include <cstdint>
#include <string>

namespace ZMV {

// Holds copies of the package's shared libraries while its flash plug-in runs.
inline constexpr char const* libraryFolder = "/var/tlv/lib";

// Locks the work folders, so that only one job uses them. Also creates missing folders, and removes the temporary files
// that an interrupted job has left.
// The folders stay locked until the returned file is closed. The lock also excludes jobs of other object managers on
// this host.
// Returns null if the folders can't be locked, usually because another job uses them. Throws CmpiStatus if a folder
// can't be created or if other users could change its content. Logs the reason in both cases.
File acquireWorkFolders(Logger const& logger);

// The paths of the files and folders of one job.
struct JobFiles {
    JobFiles(std::string const& url, uint32_t jobNumber);

    // Removes the results of an earlier job with the same number, and the log of the previous flash plug-in. Otherwise,
    // they could be mistaken for results of this job.
    void removeOldResults() const;
    // Moves the log of the flash plug-in to savedPluginLog and removes all temporary files.
    void savePluginLogAndCleanUp() const;
    void removeResults() const;

    std::string packageFile; // named after the last part of the URL
    std::string unpackFolder;
    std::string pluginInputFile; // contains a string that the client passes to the flash plug-in
    std::string discoveryFile;   // result: describes what the package would install; written by the flash plug-in
    std::string savedPluginLog;  // result: the log of the flash plug-in
};

// Empty files that show other programs how far the current job is, and whether it is being cancelled.
namespace marker {
inline constexpr char const* threadAttached = "/tmp/threadAttached";
inline constexpr char const* downloadDone = "/tmp/downloadDone";
inline constexpr char const* executionDone = "/tmp/executionDone";
inline constexpr char const* cancelRequested = "/tmp/cancelRequested";

void create(char const* path);
void remove(char const* path);
} // namespace marker

} // namespace ZMV
