#include "ZMVRackvaneLiteProvider.h"

#include "associations.h"

namespace ZMV {

bool ZMVRackvaneLiteProvider::_cmpiManagedInstanceFactory()
{
    BladeMRADataObject data(_logger);
    std::unique_ptr<BladeMRA> const adapter(BladeMRAFactory(_logger));
    if (!adapter || adapter->getFirstData(&data) != 0)
        return false;
    if (!data.isBlade()) {
        _logger.info("not a blade system");
        return true;
    }

    auto const enclosure = std::make_shared<Enclosure const>(data);
    auto& system = publish<ZMV_BladeEnclosureCS>(enclosure);
    auto& firmware = publish<ZMV_BladeEnclosureFW>(enclosure);
    _collection = &publish<ZMV_BladeEnclosureCollection>(enclosure);
    publish<ZMV_BladeEnclosureGroupHostedCollection>(ComputerSystem(), *_collection);
    auto& location = publish<ZMV_BladeCSLocation>(enclosure->text(&BladeMRADataObject::getBladeBay));
    publish<ZMV_BladeCSElementLocation>(ComputerSystem(), location);
    publish<ZMV_RackvaneComponent>(system, ComputerSystem());
    publish<ZMV_MemberOfBladeEnclosureCollection>(*_collection, system);
    publish<ZMV_BladeEnclosureElementFWIdentity>(firmware, system);
    publish<ZMV_BladeEnclosureInstalledFWIdentity>(system, firmware);
    return true;
}

uint32_t ZMVRackvaneLiteProvider::_backgroundWorker(Pass& pass)
{
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

} // namespace ZMV
