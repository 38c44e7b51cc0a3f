/*
 * Adds the properties that driver and firmware instances have in common. The texts that differ
 * come from the Kind that the derived class passes to the constructor, the others from the
 * adapter.
 */
#include "FcIdentity.h"

namespace ZMV {

void FcIdentity::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName"}, _kind.name);
    instance.addProperty("Name", _adapter->nodeWWN);
    addSoftwareKind(instance, _kind.softwareKind, _kind.name);
    instance.addProperty("Manufacturer", _adapter->record->getManufacturer());
    addSoftwareIdentity(instance, _adapter->record->getModelDescription(), _kind.category);
}

} // namespace ZMV
