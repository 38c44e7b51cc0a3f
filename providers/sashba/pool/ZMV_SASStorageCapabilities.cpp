/*
 * Publishes the redundancy that a pool of a controller offers. The kind of pool, fixed in the
 * constructor, selects both the prefix of the instance ID and the redundancy values. These values
 * are worked out from the drive list again each time the properties are added, so they follow
 * changes in the record.
 */
#include "ZMV_SASStorageCapabilities.h"

#include <algorithm>

namespace ZMV {

namespace {

using Pool = ZMV_SASStorageCapabilities::Pool;

// The prefixes must differ, because the controller index that follows is the same for all pools of
// a controller.
char const* getIdPrefix(Pool pool)
{
    switch (pool) {
    case Pool::primordial: return "ZMV_SASStorageCapabilities-PrimordialPool";
    case Pool::primordialNoRaid: return "ZMV_SASStorageCapabilities-PrimordialPoolNoRaid";
    default: return "ZMV_SASStorageCapabilities-StoragePool";
    }
}

struct PoolRedundancy {
    // The value of four CIM properties: the default and the maximum of the data redundancy and of the package
    // redundancy.
    uint16_t defaultAndMaximum;
    uint16_t minimumDataRedundancy;
    bool noSinglePointOfFailure;
};

PoolRedundancy getPoolRedundancy(Pool pool, SasHbaRecord const& hba)
{
    if (pool == Pool::primordialNoRaid)
        return {0, 0, false};
    // Counts over the whole controller, not per volume. Spare drives are left out: one member and
    // one spare count as 1.
    auto const members = std::ranges::count_if(hba.phyDrvList, [](SasPhyDrvRecord const& drive) {
        return drive.listed && drive.driveUsage == SasDriveUsage::member;
    });
    // A single member drive has no second copy, which gives 1, 0 and false. Two members give 2, 1
    // and true.
    return members == 1 ? PoolRedundancy{1, 0, false} : PoolRedundancy{2, 1, true};
}

} // namespace

ZMV_SASStorageCapabilities::ZMV_SASStorageCapabilities(Publisher const& publisher, SasHbaRecord const& hba, Pool pool)
    : IdentifiedElement(publisher, "ZMV_SASStorageCapabilities",
                        makeNumberedName(getIdPrefix(pool), {hba.controllerIndex})),
      _hba(hba),
      _pool(pool)
{
}

void ZMV_SASStorageCapabilities::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    addSameValue(instance,
                 {"DeltaReservationDefault", "DeltaReservationMax", "DeltaReservationMin", "PackageRedundancyMin"},
                 uint16_t{0});
    instance.addProperty("ElementType", uint16_t{5}); // 5: pool
    auto const [defaultAndMaximum, minimumDataRedundancy, noSinglePointOfFailure] = getPoolRedundancy(_pool, _hba);
    addSameValue(instance,
                 {"DataRedundancyDefault", "DataRedundancyMax", "PackageRedundancyDefault", "PackageRedundancyMax"},
                 defaultAndMaximum);
    instance.addProperty("DataRedundancyMin", minimumDataRedundancy);
    addSameValue(instance, {"NoSinglePointOfFailure", "NoSinglePointOfFailureDefault"}, noSinglePointOfFailure);
}

} // namespace ZMV
