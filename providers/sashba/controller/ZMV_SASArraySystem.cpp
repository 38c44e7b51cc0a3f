#include "ZMV_SASArraySystem.h"

namespace ZMV {

void ZMV_SASArraySystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addStatusAlone(instance, statusOf(_hba.overallCondition));
    addAdapterSystem(instance, _hba);
    instance.addProperty("Dedicated", makeUint16Array({3, 15})); // storage, block server
}

} // namespace ZMV
