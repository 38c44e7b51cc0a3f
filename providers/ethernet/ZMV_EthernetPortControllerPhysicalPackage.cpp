/*
 * Describes an adapter as a physical package whose type and replaceability follow from the kind of
 * location.
 */
#include "ZMV_EthernetPortControllerPhysicalPackage.h"

#include "ZMVPhysloc.h"

namespace ZMV {

void ZMV_EthernetPortControllerPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Adapter = EthernetAdapterDataObject;
    constexpr uint16_t unknown = 0, other = 1, module = 9;
    auto const& record = _adapter->record;
    auto const ports = std::to_string(record.ports.size());
    auto const model = getValue(record, &Adapter::getModel);
    addSameValue(instance, {"ElementName", "Name"}, "Ethernet Controller Package");
    instance.addProperty("Manufacturer", getValue(record, &Adapter::getManufacturer).value_or(""));
    addIfKnown(instance, "Version", record, &Adapter::getHardwareVersion);
    // With two ports and the model "NX20", the text is "Controller (2-port): NX20"; without a
    // model it is "2 Port Controller".
    addSameValue(instance, {"Caption", "Description"},
                 model ? "Controller (" + ports + "-port): " + *model : ports + " Port Controller");
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "Ethernet Controller Package Status: OK"});

    auto const locationKind = _adapter->getLocationKind();
    bool const isCard = locationKind == ZMVPhysloc::inSlot;
    instance.addProperty("CanBeFRUed", isCard);
    // An adapter in a slot gives 9, any other known kind gives 1, and an unknown kind gives 0.
    // Only the value 1 comes with OtherPackageType, so both conditions must stay in step.
    instance.addProperty("PackageType", isCard ? module : locationKind ? other : unknown);
    if (locationKind && !isCard)
        instance.addProperty("OtherPackageType", "Embedded Controller");
}

} // namespace ZMV
