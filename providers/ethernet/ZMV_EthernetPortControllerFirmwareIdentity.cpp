/*
 * Describes the firmware of an adapter from its record, with the hexadecimal vendor and device IDs
 * as the element name. If the model can't be read, Name and Description are left out.
 */
#include "ZMV_EthernetPortControllerFirmwareIdentity.h"

#include <cstdio>

namespace ZMV {

void ZMV_EthernetPortControllerFirmwareIdentity::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Adapter = EthernetAdapterDataObject;
    constexpr char name[] = "Ethernet Port Controller Firmware";
    auto const& record = _adapter->record;
    auto const model = getValue(record, &Adapter::getModel);
    instance.addProperty("Caption", name);
    addSoftwareKind(instance, SoftwareKind::firmware, name);
    // The parentheses are needed: name is a character array, and adding a literal to it directly
    // would not compile.
    if (model)
        addSameValue(instance, {"Name", "Description"}, name + (" details for " + *model));
    char ids[24];
    // The numbers aren't padded: 0x10 and 0xab give "10:ab". An ID that can't be read becomes 0.
    std::snprintf(ids, sizeof ids, "%x:%x", getValue(record, &Adapter::getVendorId).value_or(0),
                  getValue(record, &Adapter::getDeviceId).value_or(0));
    instance.addProperty("ElementName", ids);
    instance.addProperty("TargetTypes", makeStringArray({""}));
    addSoftwareIdentity(instance, model.value_or("Unknown"), "NIC");
    addIfKnown(instance, "Manufacturer", record, &Adapter::getManufacturer);
    addIfKnown(instance, "VersionString", record, &Adapter::getFirmwareVersion);
}

} // namespace ZMV
