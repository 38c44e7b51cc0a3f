#include "FcIdentity.h"

namespace ZMV {

void FcIdentity::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName"}, _kind.name);
    instance.addProperty("Name", _adapter->nodeWWN);
    instance.addProperty("ClassificationDescriptions", textArray({_kind.name}));
    instance.addProperty("Classifications", numberArray({_kind.classification}));
    instance.addProperty("Manufacturer", _adapter->record->getManufacturer());
    addSoftwareFamily(instance, _adapter->record->getModelDescription(), _kind.category);
}

} // namespace ZMV
