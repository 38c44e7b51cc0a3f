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
constexpr mode_t storeMode = 01600; // the sticky bit included: who reads the files on the host may look at it

using Record = ZMV::DataStore::Record;
using Records = ZMV::DataStore::Records;

bool isWord(std::string const& text)
{
    return !text.empty() && text.find_first_of(" \t\r\n\v\f") == std::string::npos;
}

// Null when there is none.
Record* find(Records& records, std::string const& key)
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

// Whether all that was written is on the disk. For a folder, that is which files are in it.
bool closeSynced(int file)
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
    int storeBool(std::string const& key, bool value) override { return storeString(key, textOf(value)); }
    bool fetchBool(std::string const& key) override { return boolOf(fetchString(key)); }

    int storeAll(Records const& records) override;
    std::optional<Records> fetchAll() override;

private:
    std::optional<Records> load() const; // nothing when the file can't be read
    bool save(Records const& records) const;

    std::mutex _mutex;
    std::string const _filename;
};

// Asks for no more than reading: the file system may have turned read-only.
DataStoreTxt::DataStoreTxt(std::string const& name) : _filename(host::resolvePath(folder + name + ".txt"))
{
    mkdir(host::resolvePath(folder).c_str(), 0755); // nothing else on the host may have made it
    int const file = open(_filename.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, storeMode);
    static std::atomic<bool> isFailing = false; // told once for all stores, which are asked for again and again
    if (file < 0) {
        std::string const reason = strerror(errno);
        if (!isFailing.exchange(true))
            logger.error("first fopen() failed!");
        throw ZMV::DataStoreError{reason};
    }
    isFailing = false;
    close(file);
}

// The file may have been edited by hand: any white space parts the words, and a last key may lack its value.
std::optional<Records> DataStoreTxt::load() const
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

// The records take the store's place all at once, so that a full disk or a crash can't lose what is there.
bool DataStoreTxt::save(Records const& records) const
{
    std::string text;
    for (auto const& [key, value] : records) {
        if (value.empty()) // the next key would be read as the value
            continue;
        if (!isWord(key) || !isWord(value))
            return false;
        text.append(key).append(" ").append(value).append("\r\n");
    }

    auto const sibling = _filename + ".new";
    int const file = open(sibling.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, storeMode);
    if (file < 0)
        return false;
    bool const written = writeAll(file, text);
    if (closeSynced(file) && written && rename(sibling.c_str(), _filename.c_str()) == 0)
        return closeSynced(open(host::resolvePath(folder).c_str(), O_RDONLY | O_CLOEXEC));
    unlink(sibling.c_str());
    return false;
}

int DataStoreTxt::storeString(std::string const& key, std::string const& value)
{
    if (value.empty())
        return 1;
    std::lock_guard const lock(_mutex);
    auto records = load();
    if (!records)
        return 1;
    if (auto* const record = find(*records, key)) {
        logger.info("storeString() replacing updated key in db!");
        record->value = value;
    } else {
        logger.info("storeString() appending new key in db!");
        records->push_back({key, value});
    }
    return save(*records) ? 0 : 1;
}

std::string DataStoreTxt::fetchString(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = load();
    if (!records)
        return {};
    auto const* const record = find(*records, key);
    return record ? record->value : "";
}

bool DataStoreTxt::remove(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = load();
    if (!records)
        return true;
    std::erase_if(*records, [&](auto const& record) { return record.key == key; });
    return !save(*records);
}

bool DataStoreTxt::exists(std::string const& key)
{
    std::lock_guard const lock(_mutex);
    auto records = load();
    return records && find(*records, key);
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
    return save(records) ? 0 : 1;
}

std::optional<Records> DataStoreTxt::fetchAll()
{
    std::lock_guard const lock(_mutex);
    return load();
}

std::unique_ptr<ZMV::DataStore> ZMV::makeDataStore(std::string const& name)
{
    return std::make_unique<DataStoreTxt>(name);
}
