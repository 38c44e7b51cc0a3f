#include "DataStore.h"

#include "Logger.h"
#include "host.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <mutex>
#include <optional>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

Logger const logger("DataStore");

constexpr char const* folder = "/etc/cim/";
// The owner can read and write. The sticky bit is set because other programs that read the files may check it.
constexpr mode_t storeMode = 01600;

using Record = ZMV::DataStore::Record;
using Records = ZMV::DataStore::Records;

bool isValidWord(std::string const& text)
{
    return !text.empty() && text.find_first_of(" \t\r\n\v\f") == std::string::npos;
}

// Returns null if there is no record with this key.
Record* findRecord(Records& records, std::string const& key)
{
    auto const found = std::ranges::find(records, key, &Record::key);
    return found == records.end() ? nullptr : &*found;
}

bool writeAll(int file, std::string const& text)
{
    for (size_t written = 0; written < text.size();) {
        auto const count = write(file, text.data() + written, text.size() - written);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        written += count;
    }
    return true;
}

// Waits until all changes of a file are on the disk, and closes the file. `file` can also be a folder, whose changes
// are the creation, renaming and deletion of files. Returns false on failure.
bool syncAndClose(int file)
{
    bool const synced = fsync(file) == 0;
    return close(file) == 0 && synced;
}

} // namespace

class DataStoreTxt final : public ZMV::DataStore {
public:
    explicit DataStoreTxt(std::string const& name);

    int storeString(std::string const& key, std::string const& value) override;
    std::string fetchString(std::string const& key) override;
    bool remove(std::string const& key) override;
    bool exists(std::string const& key) override;

    int storeUint64(std::string const& key, uint64_t value) override { return storeString(key, std::to_string(value)); }
    uint64_t fetchUint64(std::string const& key) override { return strtoull(fetchString(key).c_str(), nullptr, 10); }
    int storeTimeT(std::string const& key, time_t value) override { return storeString(key, std::to_string(value)); }
    time_t fetchTimeT(std::string const& key) override;
    int storeBool(std::string const& key, bool value) override { return storeString(key, formatBool(value)); }
    bool fetchBool(std::string const& key) override { return parseBool(fetchString(key)); }

    int storeAll(Records const& records) override;
    std::optional<Records> fetchAll() override;

private:
    std::optional<Records> readRecords() const; // std::nullopt if the file can't be read
    bool writeRecords(Records const& records) const;

    std::mutex _mutex; // protects the file
    std::string const _filename;
};

// Creates the file if it doesn't exist. Opens it only for reading, so that the store can be read even if the file
// system has become read-only.
DataStoreTxt::DataStoreTxt(std::string const& name) : _filename(host::resolvePath(folder + name + ".txt"))
{
    mkdir(host::resolvePath(folder).c_str(), 0755); // fails if the folder already exists, which is normal
    int const file = open(_filename.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, storeMode);
    // Callers regularly try again to open a store. Therefore, if several attempts in a row fail, only the first failure
    // is logged.
    static std::atomic<bool> isFailing = false;
    if (file < 0) {
        std::string const reason = strerror(errno);
        if (!isFailing.exchange(true))
            logger.error("first fopen() failed!");
        throw ZMV::DataStoreError{reason};
    }
    isFailing = false;
    close(file);
}

// Reads all records from the file. Accepts any white space between the words, and a last key without a value, because
// an administrator may have edited the file.
std::optional<Records> DataStoreTxt::readRecords() const
{
    std::ifstream file(_filename, std::ios::binary);
    if (!file)
        return std::nullopt;
    Records records;
    for (Record record; file >> record.key; record = {}) {
        file >> record.value;
        records.push_back(record);
    }
    return file.bad() ? std::nullopt : std::optional(std::move(records));
}

// Writes the records to a new file, which then replaces the old file in a single step. So a full disk or a crash can't
// destroy the old records.
bool DataStoreTxt::writeRecords(Records const& records) const
{
    std::string text;
    for (auto const& [key, value] : records) {
        // A line without a value must not be written, because readRecords() would take the next key for the value.
        if (value.empty())
            continue;
        if (!isValidWord(key) || !isValidWord(value))
            return false;
        text.append(key).append(" ").append(value).append("\r\n");
    }

    auto const newFilename = _filename + ".new";
    int const file = open(newFilename.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, storeMode);
    if (file < 0)
        return false;
    bool const isWritten = writeAll(file, text);
    if (syncAndClose(file) && isWritten && rename(newFilename.c_str(), _filename.c_str()) == 0)
        return syncAndClose(open(host::resolvePath(folder).c_str(), O_RDONLY | O_CLOEXEC));
    unlink(newFilename.c_str());
    return false;
}

int DataStoreTxt::storeString(std::string const& key, std::string const& value)
{
    if (value.empty())
        return 1;
    std::lock_guard const lock(_mutex);
    auto records = readRecords();
    if (!records)
        return 1;
    if (auto* const record = findRecord(*records, key)) {
        logger.info("storeString() replacing updated key in db!");
        record->value = value;
    } else {
        logger.info("storeString() appending new key in db!");
        records->push_back({key, value});
    }
    return writeRecords(*records) ? 0 : 1;
}

std::string DataStoreTxt::fetchString(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = readRecords();
    if (!records)
        return {};
    auto const* const record = findRecord(*records, key);
    return record ? record->value : "";
}

bool DataStoreTxt::remove(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = readRecords();
    if (!records)
        return true;
    std::erase_if(*records, [&](auto const& record) { return record.key == key; });
    return !writeRecords(*records);
}

bool DataStoreTxt::exists(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = readRecords();
    return records && findRecord(*records, key);
}

time_t DataStoreTxt::fetchTimeT(std::string const& key)
{
    auto const text = fetchString(key);
    char* end = nullptr;
    auto const time = strtoll(text.c_str(), &end, 10);
    return end == text.c_str() ? -1 : time;
}

int DataStoreTxt::storeAll(Records const& records)
{
    std::lock_guard const lock(_mutex);
    return writeRecords(records) ? 0 : 1;
}

std::optional<Records> DataStoreTxt::fetchAll()
{
    std::lock_guard const lock(_mutex);
    return readRecords();
}

std::unique_ptr<ZMV::DataStore> ZMV::makeDataStore(std::string const& name)
{
    return std::make_unique<DataStoreTxt>(name);
}
