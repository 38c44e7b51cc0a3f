/*
 * Publishes the status of the adapter alone, from controllerStatus, whereas ZMV_SASArraySystem
 * publishes overallCondition for the same record.
 */
#include "ZMV_SASArrayController.h"

namespace ZMV {

void ZMV_SASArrayController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addOperationalStatusOnly(instance, toOperationalStatus(_hba.controllerStatus));
    addAdapterSystemProperties(instance, _hba);
    instance.addProperty("Dedicated", makeUint16Array({0})); // 0: not dedicated
}

} // namespace ZMV
