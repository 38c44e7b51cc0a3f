#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZPrimordialPool.h"
#include "ZMV_VZStorageCapabilities.h"
#include "ZMV_VZStoragePool.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishPools(PublishedController& published)
{
    auto const& controller = published.controller;
    auto const& system = *published.arraySystem;
    auto const& primordial = publish<ZMV_VZPrimordialPool>(controller);
    publish<ZMV_VZPrimordialPoolStorageCapabilities>(primordial, publish<ZMV_VZStorageCapabilities>(controller, ""));
    publish<ZMV_VZArraySystemPrimordialPool>(system, primordial);

    auto& pool = publish<ZMV_VZStoragePool>(controller);
    published.pool = &pool;
    publish<ZMV_VZStoragePoolStorageCapabilities>(pool, publish<ZMV_VZStorageCapabilities>(controller, onlyArray));
    publish<ZMV_VZArraySystemStoragePool>(system, pool);
    publish<ZMV_VZPrimordialPoolStoragePool>(primordial, pool, controller);
}

} // namespace ZMV
