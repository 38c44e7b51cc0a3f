#include "ZMV_SASDAPort.h"

namespace ZMV {

void ZMV_SASDAPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    addOperationalStatusOnly(instance, toOperationalStatus(_hba.controllerStatus));
    addFixedEnabledState(instance);
    instance.addProperty("UsageRestriction", uint16_t{2}); // 2: front end only
    instance.addProperty("PortType", uint16_t{82});        // 82: PCI slot
}

} // namespace ZMV
