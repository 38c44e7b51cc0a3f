#include "InclusionFilter.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string_view>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns the new value of the property "Included" from the instance that a client has sent. `properties` contains the
// names of the properties that the client wants to change. If it is null, the client wants to change all properties.
// Throws CMPI_RC_ERR_INVALID_PARAMETER if the value isn't a boolean, or if the list of names doesn't contain
// "Included". The list may also contain other names: if a client sends no list, some object managers make a list of all
// properties in the instance.
bool readIncludedProperty(CmpiInstance const& instance, char const** properties)
{
    bool mustBeChanged = !properties;
    for (auto const* name = properties; name && *name; ++name)
        mustBeChanged |= CmpiName("Included") == *name;
    try {
        if (mustBeChanged)
            return instance.getProperty("Included").as<bool>();
    } catch (CmpiStatus const&) { // The property is missing, null or not a boolean.
    }
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
}

// Returns the part of a device's path that contains the ID of the device. This part stays the same if the name of the
// host changes.
std::string_view extractDeviceId(std::string_view path)
{
    auto const begin = path.find("\"VRT:");
    return begin == path.npos ? path : path.substr(begin, path.find('"', begin + 1) - begin);
}

// Returns the record of a device, or null if there is none. Sets the key of the record to `key`, which is the current
// path of the device.
//
// A device can have several records, because earlier versions of the suite added a new record whenever the name of the
// host had changed. This function keeps only one of them and removes the others. It keeps the record with the current
// host name or, if there is no such record, the last one. Records with the host name "localhost" are ignored if the
// device has other records, because "localhost" means that the host had no name yet.
DataStore::Record* mergeRecordsOfDevice(std::string const& key, DataStore::Records& records)
{
    auto const belongsToDevice = [id = extractDeviceId(key)](auto const& record) {
        return extractDeviceId(record.key) == id;
    };
    auto const getPriority = [&](auto const& record) {
        return std::pair(!record.key.starts_with("//localhost"), record.key == key);
    };
    auto const found = std::ranges::find_if(records, belongsToDevice);
    if (found == records.end())
        return nullptr;
    auto const duplicates = std::ranges::stable_partition(found + 1, records.end(), std::not_fn(belongsToDevice));
    for (auto const& duplicate : duplicates) {
        if (getPriority(duplicate) >= getPriority(*found))
            *found = duplicate;
    }
    records.erase(duplicates.begin(), duplicates.end());
    found->key = key;
    return &*found;
}

} // namespace

void InclusionFilter::openStore()
{
    try {
        _store = makeDataStore(_settings.store);
    } catch (DataStoreError const& error) {
        if (!std::exchange(_isStoreFailureLogged, true))
            _logger.error("unable to open datastore: %s", error.what());
    }
}

void InclusionFilter::readFlags()
{
    std::vector<bool> flags;
    int const failure = _settings.readFlags(&flags);
    if (_flags.update(failure ? std::nullopt : std::optional(flags)))
        _logger.warn("Getting EV for filter failed with %d", failure);
}

void InclusionFilter::retryFailedReads(CmpiManagedInstanceCollection const& instances)
{
    if (!_store || _flags.needsRetry())
        restoreChoices(instances);
}

void InclusionFilter::restoreChoices(CmpiManagedInstanceCollection const& instances)
{
    if (!_store)
        openStore();
    if (_flags.needsRetry())
        readFlags();
    _devices.clear();
    auto const stored = _store ? _store->fetchAll() : std::nullopt;
    auto records = stored.value_or(DataStore::Records());
    for (unsigned int i = 0; i < instances.size(); ++i) {
        auto* const device = dynamic_cast<Includable*>(instances.getManagedInstance(i));
        if (!device)
            continue;
        _devices.push_back(device);
        device->_included =
            reconcileChoice(instances.getManagedInstance(i)->getPath().str(), _devices.size() - 1, records);
    }
    if (stored && records != *stored && _store->storeAll(records) != 0 && !std::exchange(_isStoreFailureLogged, true))
        _logger.error("can't store which parts are excluded");
}

bool InclusionFilter::reconcileChoice(std::string const& key, size_t index, DataStore::Records& records)
{
    if (auto const* const record = mergeRecordsOfDevice(key, records)) {
        bool const stored = DataStore::parseBool(record->value);
        writeFlag(index, stored);
        return stored;
    }
    auto const& flags = _flags.lastKnown();
    // If the flags have never been read, the BMC may contain a choice for this device that isn't known yet. Don't add a
    // record in this case, because the record would later replace this choice.
    if (!flags)
        return _devices[index]->isIncluded();
    bool const included = index >= flags->size() || (*flags)[index];
    records.push_back({key, DataStore::formatBool(included)});
    return included;
}

void InclusionFilter::writeFlag(size_t index, bool included)
{
    auto flags = _flags.lastKnown().value_or(std::vector<bool>());
    if (index >= flags.size() || flags[index] == included)
        return;
    flags[index] = included;
    _flags.update(flags);
    if (int const failure = _settings.writeFlags(flags))
        _logger.warn("writing the flags of the BMC failed with %d", failure);
}

bool InclusionFilter::modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiObjectPath const& path,
                                     CmpiInstance const& instance, char const** properties)
{
    if (std::ranges::find(_settings.memberships, instance.getClassName()) == _settings.memberships.end())
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    auto const* const membership =
        dynamic_cast<Association const*>(instances.getManagedInstance(ZMVUtil::replaceHostName(path)));
    if (!membership || !membership->visible())
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
    bool const included = readIncludedProperty(instance, properties);

    auto const* const member = membership->ends().front().localObject();
    auto const device = std::ranges::find(_devices, dynamic_cast<Includable const*>(member));
    if (device == _devices.end())
        return false;
    // If the store or the flags couldn't be read, the current value is perhaps only the default. In this case, store
    // the choice of the client even if it equals the current value.
    if ((*device)->_included != included || !_store || _flags.needsRetry())
        storeChoice(member->getPath().str(), static_cast<size_t>(device - _devices.begin()), included);
    return std::exchange((*device)->_included, included) != included;
}

void InclusionFilter::storeChoice(std::string const& key, size_t index, bool included)
{
    auto records = _store ? _store->fetchAll() : std::nullopt;
    if (records) {
        auto* const record = mergeRecordsOfDevice(key, *records);
        (record ? *record : records->emplace_back()) = DataStore::Record{key, DataStore::formatBool(included)};
    }
    if (!records || _store->storeAll(*records) != 0)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "can't store whether the part is included");
    writeFlag(index, included);
}

} // namespace ZMV
