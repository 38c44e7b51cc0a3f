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

// Thrown when a store can be neither opened nor created; carries the system's error text.
class DataStoreError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// A few values that a provider keeps over restarts: a text file in "/etc/cim/", a line for each key. Keys and values
// are words: neither empty nor with white space in them. What a store operation has taken is on the disk when it
// returns.
class DataStore {
public:
    struct Record {
        std::string key;
        std::string value;
        bool operator==(Record const&) const = default;
    };
    static char const* textOf(bool value) { return value ? "1" : "0"; }
    static bool boolOf(std::string const& text) { return strtol(text.c_str(), nullptr, 10) == 1; }
    using Records = std::vector<Record>;

    virtual ~DataStore() = default;

    // 0 when stored; 1 when a key or value is no word or the file can't be written, which then keeps its old content.
    // Only a disk that fails in the very end may have the new one.
    virtual int storeString(std::string const& key, std::string const& value) = 0;
    virtual std::string fetchString(std::string const& key) = 0; // empty when absent
    virtual bool remove(std::string const& key) = 0;             // false when done, true when it failed
    virtual bool exists(std::string const& key) = 0;

    virtual int storeUint64(std::string const& key, uint64_t value) = 0;
    virtual uint64_t fetchUint64(std::string const& key) = 0; // 0 when absent
    virtual int storeTimeT(std::string const& key, time_t value) = 0;
    virtual time_t fetchTimeT(std::string const& key) = 0; // -1 when absent
    virtual int storeBool(std::string const& key, bool value) = 0;
    virtual bool fetchBool(std::string const& key) = 0; // false when absent

    // All records at once: each write waits for the disk.
    virtual int storeAll(Records const& records) = 0; // in place of those that there are
    virtual std::optional<Records> fetchAll() = 0;    // nothing when the file can't be read
};

// The store of that name. Throws DataStoreError.
std::unique_ptr<DataStore> makeDataStore(std::string const& name);

} // namespace ZMV
