#include "InclusionFilter.h"

#include "ZMVEVFilters.h"
#include "ZMVUtil.h"

#include <algorithm>
#include <string_view>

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

std::string keyOf(CmpiManagedInstance& instance)
{
    return instance.getPath().str();
}

} // namespace

InclusionFilter::InclusionFilter(Logger const& logger, Kind const& kind) : _logger(logger), _kind(kind)
{
    if (int const failure = ZMVEVFilters::init())
        _logger.info("Init EV for filter failed with %d", failure);
}

InclusionFilter::~InclusionFilter()
{
    ZMVEVFilters::close();
}

void InclusionFilter::open(std::unique_ptr<DataStore> store)
{
    _store = std::move(store);
    _logger.info("Getting EV");
    if (int const failure = _kind.readFlags(&_flags)) {
        _logger.info("Getting EV for filter failed with %d", failure);
        return;
    }
    _logger.info("Getting EV for filter worked size = %d", static_cast<int>(_flags.size()));
    for (size_t i = 0; i < _flags.size(); ++i)
        _logger.info("EV filter value [%d] = %d", static_cast<int>(i), static_cast<int>(_flags[i]));
}

void InclusionFilter::restore(CmpiManagedInstanceCollection const& instances)
{
    _logger.info("updateStatusFilter Start");
    _logger.info("firstState is True");
    if (!_store)
        _logger.warn("DataStore not open, update not persistent");
    for (size_t i = 0, index = 0; i < instances.size(); ++i) {
        auto& instance = *instances.getManagedInstance(i);
        auto* const device = dynamic_cast<Includable*>(&instance);
        if (!device)
            continue;
        _logger.info("updateStatusFilter: %s found in collection...", _kind.device);
        device->_index = index++;
        bool const included = !_store || choiceOf(keyOf(instance), device->_index);
        if (instance.visible())
            device->_included = included;
    }
}

// Brings the store and the flag into step.
bool InclusionFilter::choiceOf(std::string const& key, size_t index)
{
    bool const hasFlag = index < _flags.size();
    if (!_store->exists(key)) {
        _logger.info("store key for %s...", key.c_str());
        if (hasFlag)
            _logger.info("store value for index %d from EVs", static_cast<int>(index));
        else
            _logger.info("index too large, assume included");
        bool const included = !hasFlag || _flags[index];
        store(key, included);
        return included;
    }
    bool const stored = _store->fetchBool(key);
    if (!hasFlag || _flags[index] == stored)
        return stored;
    _logger.info("EV index %d value %d is different than file key %s value %d", static_cast<int>(index), !stored,
                 key.c_str(), stored);
    _logger.info("Setting initial EV for filter");
    _flags[index] = stored;
    if (int const failure = _kind.writeFlags(_flags))
        _logger.info("Initial set EV for filter failed with %d", failure);
    return stored;
}

bool InclusionFilter::modifyInstance(CmpiManagedInstanceCollection& instances, CmpiObjectPath const& path,
                                     CmpiInstance const& instance, char const** properties)
{
    try {
        auto& device = deviceOf(instances, path, instance.getClassName());
        _logger.info("::modifyInstance() start");
        bool const included = includedOf(instance, properties);
        if (included == device._included)
            return false;
        device._included = included;
        keep(device);
        return true;
    } catch (CmpiStatus const& status) {
        _logger.error("::modifyInstance() exception: %s", status.str().c_str());
        throw;
    }
}

Includable& InclusionFilter::deviceOf(CmpiManagedInstanceCollection& instances, CmpiObjectPath const& path,
                                      CmpiName const& className)
{
    if (std::ranges::find(_kind.memberships, className) == _kind.memberships.end())
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    auto* const membership = dynamic_cast<Membership*>(instances.getManagedInstance(ZMVUtil::toLocalHost(path)));
    if (!membership || !membership->visible()) {
        _logger.warn("instance not found");
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
    }
    _logger.info("Found %s instance path in collection", className.c_str());
    return membership->device();
}

void InclusionFilter::keep(Includable& device)
{
    bool const included = device._included;
    if (device._index < _flags.size()) {
        _logger.info("Saving modified value to %d in EV for index %d", included, static_cast<int>(device._index));
        _flags[device._index] = included;
        if (int const failure = _kind.writeFlags(_flags))
            _logger.info("%s failed with %d", _kind.writeName, failure);
    }
    if (!_store) {
        _logger.warn("datastore not open, modify not persistent");
        return;
    }
    auto const key = keyOf(dynamic_cast<CmpiManagedInstance&>(device));
    if (_store->exists(key))
        store(key, included);
}

void InclusionFilter::store(std::string const& key, bool included)
{
    if (_store->storeBool(key, included) != 0)
        _logger.error("store value for key %s failed", key.c_str());
}

} // namespace ZMV
