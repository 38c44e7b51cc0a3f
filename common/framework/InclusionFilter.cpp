#include "InclusionFilter.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string_view>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// The list of the properties to be changed, when there is one, must begin with "Included".
bool includedOf(CmpiInstance const& instance, char const** properties)
{
    bool const listed = !properties || (*properties && std::string_view(*properties) == "Included");
    try {
        if (listed)
            return instance.getProperty("Included").as<bool>();
    } catch (CmpiStatus const&) { // missing, null or no boolean
    }
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
}

// The keys of the store are the paths of the devices. This part of them is the same whatever the host is called.
std::string_view idIn(std::string_view path)
{
    auto const begin = path.find("\"VRT:");
    return begin == path.npos ? path : path.substr(begin, path.find('"', begin + 1) - begin);
}

// The device's record, which gets the name that the host has now; null when there is none. Earlier versions left one
// for each name: the present one counts, or else the latest, but "localhost", as a host without a name is called, last.
DataStore::Record* recordOf(std::string const& key, DataStore::Records& records)
{
    auto const isOwn = [id = idIn(key)](auto const& record) { return idIn(record.key) == id; };
    auto const rank = [&](auto const& record) {
        return std::pair(!record.key.starts_with("//localhost"), record.key == key);
    };
    auto const found = std::ranges::find_if(records, isOwn);
    if (found == records.end())
        return nullptr;
    auto const others = std::ranges::stable_partition(found + 1, records.end(), std::not_fn(isOwn));
    for (auto const& other : others) {
        if (rank(other) >= rank(*found))
            *found = other;
    }
    records.erase(others.begin(), others.end());
    found->key = key;
    return &*found;
}

} // namespace

void InclusionFilter::openStore()
{
    try {
        _store = makeDataStore(_kind.store);
    } catch (DataStoreError const& error) {
        if (!std::exchange(_storeHasFailed, true))
            _logger.error("unable to open datastore: %s", error.what());
    }
}

void InclusionFilter::readFlags()
{
    std::vector<bool> flags;
    int const failure = _kind.readFlags(&flags);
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
        device->_included = choiceOf(instances.getManagedInstance(i)->getPath().str(), _devices.size() - 1, records);
    }
    if (stored && records != *stored && _store->storeAll(records) != 0 && !std::exchange(_storeHasFailed, true))
        _logger.error("the choices can't be stored");
}

// Brings the record and the flag into step.
bool InclusionFilter::choiceOf(std::string const& key, size_t index, DataStore::Records& records)
{
    if (auto const* const record = recordOf(key, records)) {
        bool const stored = DataStore::boolOf(record->value);
        writeFlag(index, stored);
        return stored;
    }
    auto const& flags = _flags.lastKnown();
    if (!flags) // the choice may be there
        return _devices[index]->isIncluded();
    bool const included = index >= flags->size() || (*flags)[index];
    records.push_back({key, DataStore::textOf(included)});
    return included;
}

void InclusionFilter::writeFlag(size_t index, bool included)
{
    auto flags = _flags.lastKnown().value_or(std::vector<bool>());
    if (index >= flags.size() || flags[index] == included)
        return;
    flags[index] = included;
    _flags.update(flags);
    if (int const failure = _kind.writeFlags(flags))
        _logger.warn("writing the flags of the BMC failed with %d", failure);
}

bool InclusionFilter::modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiObjectPath const& path,
                                     CmpiInstance const& instance, char const** properties)
{
    if (std::ranges::find(_kind.memberships, instance.getClassName()) == _kind.memberships.end())
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    auto const* const membership =
        dynamic_cast<Association const*>(instances.getManagedInstance(ZMVUtil::replaceHostName(path)));
    if (!membership || !membership->visible())
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
    bool const included = includedOf(instance, properties);

    auto const* const member = membership->ends().front().member();
    auto const device = std::ranges::find(_devices, dynamic_cast<Includable const*>(member));
    if (device == _devices.end())
        return false;
    // Until store and flags are read, a device may count as included by default: then the same value is a choice, too.
    if ((*device)->_included != included || !_store || _flags.needsRetry())
        keep(member->getPath().str(), static_cast<size_t>(device - _devices.begin()), included);
    return std::exchange((*device)->_included, included) != included;
}

void InclusionFilter::keep(std::string const& key, size_t index, bool included)
{
    auto records = _store ? _store->fetchAll() : std::nullopt;
    if (records) {
        auto* const record = recordOf(key, *records);
        (record ? *record : records->emplace_back()) = {key, DataStore::textOf(included)};
    }
    if (!records || _store->storeAll(*records) != 0)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the choice can't be stored");
    writeFlag(index, included);
}

} // namespace ZMV
