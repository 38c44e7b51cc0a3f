#include "ZMVRackvaneLiteProvider.h"

#include "associations.h"

namespace ZMV {

std::optional<BladeMRADataObject> ZMVRackvaneLiteProvider::readEnclosure()
{
    BladeMRADataObject data(_logger);
    std::unique_ptr<BladeMRA> const adapter(BladeMRAFactory(_logger));
    return adapter && adapter->getFirstData(&data) == 0 ? std::optional(data) : std::nullopt;
}

bool ZMVRackvaneLiteProvider::_cmpiManagedInstanceFactory()
{
    auto const data = readEnclosure();
    if (!data)
        return false;
    if (!data->isBlade()) {
        _logger.info("not a blade system");
        return true;
    }

    _enclosure = std::make_shared<Enclosure>(*data, _logger);
    auto& system = publish<ZMV_BladeEnclosureCS>(_enclosure);
    auto& firmware = publish<ZMV_BladeEnclosureFW>(_enclosure);
    _collection = &publish<ZMV_BladeEnclosureCollection>(_enclosure);
    publish<ZMV_BladeEnclosureGroupHostedCollection>(ComputerSystem(), *_collection);
    auto& location = publish<ZMV_BladeCSLocation>(getTextOrUnknown(_enclosure->bay));
    publish<ZMV_BladeCSElementLocation>(ComputerSystem(), location);
    publish<ZMV_RackvaneComponent>(system, ComputerSystem());
    publish<ZMV_MemberOfBladeEnclosureCollection>(*_collection, system);
    publish<ZMV_BladeEnclosureElementFWIdentity>(firmware, system);
    publish<ZMV_BladeEnclosureInstalledFWIdentity>(system, firmware);
    return true;
}

uint32_t ZMVRackvaneLiteProvider::_backgroundWorker(Pass& pass)
{
    if (_enclosure) {
        _enclosure->update(readEnclosure(), _logger);
        pass.collection = _collection->getInstance();
    }
    return 0;
}

} // namespace ZMV
