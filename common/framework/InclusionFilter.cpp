#include "InclusionFilter.h"

#include "ZMVEVFilters.h"

#include <algorithm>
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

} // namespace

InclusionFilter::InclusionFilter(Logger const& logger, Kind kind) : _logger(logger), _kind(std::move(kind))
{
    ZMVEVFilters::init();
}

InclusionFilter::~InclusionFilter()
{
    ZMVEVFilters::close();
}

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
    if (_flags.take(failure ? std::nullopt : std::optional(flags)))
        _logger.warn("Getting EV for filter failed with %d", failure);
}

void InclusionFilter::complete(CmpiManagedInstanceCollection const& instances)
{
    if (!_store || _flags.isOpen())
        restore(instances);
}

void InclusionFilter::restore(CmpiManagedInstanceCollection const& instances)
{
    if (!_store)
        openStore();
    if (_flags.isOpen())
        readFlags();
    _devices.clear();
    DataStore::Records news;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        auto* const device = dynamic_cast<Includable*>(instances.getManagedInstance(i));
        if (!device)
            continue;
        _devices.push_back(device);
        device->_included = choiceOf(instances.getManagedInstance(i)->getPath().str(), _devices.size() - 1, news);
    }
    if (_store && !news.empty() && _store->storeAll(news) != 0)
        _logger.error("the choices for %zu new devices can't be stored", news.size());
}

// Brings the store and the flag into step; what is new to the store is left to the caller.
bool InclusionFilter::choiceOf(std::string const& key, size_t index, DataStore::Records& news)
{
    auto const& flags = _flags.last();
    if (!_store || !_store->exists(key)) {
        if (!flags) // the choice may be there
            return true;
        bool const included = index >= flags->size() || (*flags)[index];
        news.push_back({key, DataStore::textOf(included)});
        return included;
    }
    bool const stored = _store->fetchBool(key);
    writeFlag(index, stored);
    return stored;
}

void InclusionFilter::writeFlag(size_t index, bool included)
{
    auto flags = _flags.last().value_or(std::vector<bool>());
    if (index >= flags.size() || flags[index] == included)
        return;
    flags[index] = included;
    _flags.take(flags);
    if (int const failure = _kind.writeFlags(flags))
        _logger.warn("writing the flags of the BMC failed with %d", failure);
}

bool InclusionFilter::modifyInstance(CmpiManagedInstanceCollection const& instances, CmpiObjectPath const& path,
                                     CmpiInstance const& instance, char const** properties)
{
    if (std::ranges::find(_kind.memberships, instance.getClassName()) == _kind.memberships.end())
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    auto const* const membership =
        dynamic_cast<Association const*>(instances.getManagedInstance(ZMVUtil::toLocalHost(path)));
    if (!membership || !membership->visible())
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
    bool const included = includedOf(instance, properties);

    auto const* const member = membership->ends().front().member();
    auto const device = std::ranges::find(_devices, dynamic_cast<Includable const*>(member));
    if (device == _devices.end())
        return false;
    // Until store and flags are read, a device may count as included by default: then the same value is a choice, too.
    if ((*device)->_included != included || !_store || _flags.isOpen())
        keep(member->getPath().str(), static_cast<size_t>(device - _devices.begin()), included);
    return std::exchange((*device)->_included, included) != included;
}

void InclusionFilter::keep(std::string const& key, size_t index, bool included)
{
    if (!_store || _store->storeBool(key, included) != 0)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the choice can't be stored");
    writeFlag(index, included);
}

} // namespace ZMV
