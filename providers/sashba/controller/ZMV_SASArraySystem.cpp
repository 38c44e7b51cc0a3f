/*
 * Publishes the adapter as a storage system, with overallCondition as its status, the same field
 * that ZMV_SASStorageSpecificCollection combines over the adapters.
 */
#include "ZMV_SASArraySystem.h"

namespace ZMV {

void ZMV_SASArraySystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addOperationalStatusOnly(instance, toOperationalStatus(_hba.overallCondition));
    addAdapterSystemProperties(instance, _hba);
    instance.addProperty("Dedicated", makeUint16Array({3, 15})); // 3: storage, 15: block server
}

} // namespace ZMV
