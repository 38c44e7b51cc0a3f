/*
 * Publishes the pool from which volumes are allocated, sized by the member and spare drives of the
 * controller.
 */
#include "ZMV_SASStoragePool.h"

namespace ZMV {

uint64_t ZMV_SASStoragePool::getTotalManagedSpace() const
{
    return sumDriveCapacities(_hba, {SasDriveUsage::member, SasDriveUsage::spare});
}

void ZMV_SASStoragePool::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba) + ":Storage Pool");
    // The suffix separates this ID from the primordial pool's, which is the serial number alone.
    instance.addProperty("PoolID", _hba.serialNumber + ":1");
    instance.addProperty("Primordial", false);
    instance.addProperty("RemainingManagedSpace", uint64_t{0});
    instance.addProperty("TotalManagedSpace", getTotalManagedSpace());
}

} // namespace ZMV
