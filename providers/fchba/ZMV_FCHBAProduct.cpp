#include "ZMV_FCHBAProduct.h"

namespace ZMV {

void ZMV_FCHBAProduct::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("Name", _adapter->getId());
    path.addKey("IdentifyingNumber", _adapter->serialNumber);
    path.addKey("Vendor", _adapter->record->getManufacturer());
    path.addKey("Version", _adapter->record->getFWVersion());
}

void ZMV_FCHBAProduct::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _adapter->record->getModelDescription());
}

} // namespace ZMV
