#pragma once

#include <cstdint>
#include <cstdlib>
#include <ctime>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace ZMV {

// Thrown if a store can't be opened or created. what() returns the error text of the operating system.
class DataStoreError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Stores a few values of a provider permanently. The store is a text file in "/etc/cim/" with one line for each key.
// Keys and values must not be empty or contain white space. When a function returns success, its changes have been
// written to the disk.
class DataStore {
public:
    struct Record {
        std::string key;
        std::string value;
        bool operator==(Record const&) const = default;
    };
    static char const* formatBool(bool value) { return value ? "1" : "0"; }
    static bool parseBool(std::string const& text) { return strtol(text.c_str(), nullptr, 10) == 1; }
    using Records = std::vector<Record>;

    virtual ~DataStore() = default;

    // The functions whose names begin with "store" return 0 for success. They return 1 if the key or the value is
    // invalid, or if the file can't be read or written. After a failure, the file usually has its old content. It has
    // the new content if the file had already been replaced when the disk reported an error.
    //
    // If the file can't be read, exists() and functions that fetch a single value behave as if the key were missing.
    virtual int storeString(std::string const& key, std::string const& value) = 0;
    virtual std::string fetchString(std::string const& key) = 0; // empty if the key is missing
    virtual bool remove(std::string const& key) = 0;             // returns true on failure, false on success
    virtual bool exists(std::string const& key) = 0;

    virtual int storeUint64(std::string const& key, uint64_t value) = 0;
    virtual uint64_t fetchUint64(std::string const& key) = 0; // 0 if the key is missing
    virtual int storeTimeT(std::string const& key, time_t value) = 0;
    virtual time_t fetchTimeT(std::string const& key) = 0; // -1 if the key is missing
    virtual int storeBool(std::string const& key, bool value) = 0;
    virtual bool fetchBool(std::string const& key) = 0; // false if the key is missing

    // Replaces all records of the store by `records`, but doesn't store records with an empty value. One call of this
    // function is faster than several separate changes, because each call waits for the disk.
    virtual int storeAll(Records const& records) = 0;
    virtual std::optional<Records> fetchAll() = 0; // std::nullopt if the file can't be read
};

// Opens the store with this name, or creates it. Throws DataStoreError on failure.
std::unique_ptr<DataStore> makeDataStore(std::string const& name);

} // namespace ZMV
