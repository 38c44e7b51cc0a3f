/*
 * Publishes the two storage pools of a controller, the capabilities of each, and the associations
 * that connect them with the array system and with each other. The array system must already be
 * published, since it is dereferenced here.
 */
#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZPrimordialPool.h"
#include "ZMV_VZStorageCapabilities.h"
#include "ZMV_VZStoragePool.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishPools(PublishedController& publishedController)
{
    auto const& controller = publishedController.controller;
    auto const& system = *publishedController.arraySystem;
    auto const& primordialPool = publish<ZMV_VZPrimordialPool>(controller);
    publish<ZMV_VZPrimordialPoolStorageCapabilities>(primordialPool,
                                                     publish<ZMV_VZStorageCapabilities>(controller, ""));
    publish<ZMV_VZArraySystemPrimordialPool>(system, primordialPool);

    auto& pool = publish<ZMV_VZStoragePool>(controller);
    // publishExtentAssociations() dereferences this pointer to connect the data drives with the
    // pool, so publishPools() has to run before it.
    publishedController.pool = &pool;
    publish<ZMV_VZStoragePoolStorageCapabilities>(pool, publish<ZMV_VZStorageCapabilities>(controller, onlyArrayName));
    publish<ZMV_VZArraySystemStoragePool>(system, pool);
    publish<ZMV_VZPrimordialPoolStoragePool>(primordialPool, pool, controller);
}

} // namespace ZMV
