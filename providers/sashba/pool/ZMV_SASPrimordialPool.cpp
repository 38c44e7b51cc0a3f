/*
 * Publishes the pool of the drives that volumes use or keep as spares, with no space remaining.
 */
#include "ZMV_SASPrimordialPool.h"

namespace ZMV {

void ZMV_SASPrimordialPool::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba) + ":Primordial Pool");
    // The bare serial number; the other pools add a suffix to it.
    instance.addProperty("PoolID", _hba.serialNumber);
    instance.addProperty("RemainingManagedSpace", uint64_t{0});
    instance.addProperty("TotalManagedSpace", sumDriveCapacities(_hba, {SasDriveUsage::member, SasDriveUsage::spare}));
}

} // namespace ZMV
