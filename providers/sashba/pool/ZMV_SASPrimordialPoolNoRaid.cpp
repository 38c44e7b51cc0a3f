/*
 * Publishes the pool of the unassigned drives of a controller.
 */
#include "ZMV_SASPrimordialPoolNoRaid.h"

namespace ZMV {

void ZMV_SASPrimordialPoolNoRaid::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba) + ":Primordial Pool(No Raid)");
    // The suffix keeps this ID different from that of the primordial pool on the same controller.
    instance.addProperty("PoolID", _hba.serialNumber + ":NORAID");
    instance.addProperty("RemainingManagedSpace", uint64_t{0});
    instance.addProperty("TotalManagedSpace", sumDriveCapacities(_hba, {SasDriveUsage::unassigned}));
}

} // namespace ZMV
