/*
 * Describes the driver of an adapter, taking the driver's name and version as well as the model
 * and manufacturer from the adapter's record.
 */
#include "ZMV_EthernetPortControllerSoftwareIdentity.h"

namespace ZMV {

void ZMV_EthernetPortControllerSoftwareIdentity::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Adapter = EthernetAdapterDataObject;
    constexpr char name[] = "Ethernet Port Controller Driver";
    auto const& record = _adapter->record;
    auto const model = getValue(record, &Adapter::getModel);
    addSameValue(instance, {"Caption", "ElementName"}, name);
    addSoftwareKind(instance, SoftwareKind::driver, name);
    addIfKnown(instance, "Name", record, &Adapter::getDriverName);
    // The description needs the model, so it is left out without one, whereas the software
    // identity below falls back to "Unknown".
    if (model)
        instance.addProperty("Description", *model + " Device Driver");
    addIfKnown(instance, "Manufacturer", record, &Adapter::getManufacturer);
    addIfKnown(instance, "VersionString", record, &Adapter::getDriverVersion);
    addSoftwareIdentity(instance, model.value_or("Unknown"), "Network");
}

} // namespace ZMV
