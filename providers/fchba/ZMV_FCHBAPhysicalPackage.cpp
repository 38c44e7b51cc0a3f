/*
 * Describes an adapter as a physical part, with its model, serial number and slot. The values come
 * from the adapter record and from the names that FcAdapter has stored.
 */
#include "ZMV_FCHBAPhysicalPackage.h"

namespace ZMV {

void ZMV_FCHBAPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& record = *_adapter->record;
    instance.addProperty("ElementName", record.getModelDescription());
    instance.addProperty("Name", _adapter->nodeWWN);
    // This value is fixed and doesn't follow the state of the ports, which the port, system and
    // collection instances report.
    instance.addProperty("OperationalStatus", makeUint16Array({2})); // OK
    instance.addProperty("Manufacturer", record.getManufacturer());
    instance.addProperty("Model", record.getModel());
    instance.addProperty("Caption", record.getName());
    instance.addProperty("OtherIdentifyingInfo", _adapter->getLocationText());
    instance.addProperty("SerialNumber", _adapter->serialNumber);
    instance.addProperty("Version", record.getHardwareVersion());
    instance.addProperty("RemovalConditions", uint16_t{2}); // not applicable
}

} // namespace ZMV
