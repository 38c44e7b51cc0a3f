#include "ZMV_BladeEnclosureCS.h"

namespace ZMV {

void ZMV_BladeEnclosureCS::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addIfKnown(instance, "EnclosureName", _enclosure->name.lastKnown());
    addSameValue(instance, {"Caption", "Description", "ElementName"}, _enclosure->title());
    addHealthAndOperationalStatus(instance, _enclosure->status());
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({2})); // other
    instance.addProperty("OtherDedicatedDescriptions", makeStringArray({"Modular"}));
    addIfKnown(instance, "ProductID", _enclosure->productId.lastKnown());
    addIfKnown(instance, "SerialNumber", _enclosure->serialNumber.lastKnown());
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"VRT:ProductID", "CIM:Model:SerialNumber"}));
    instance.addProperty("OtherIdentifyingInfo",
                         makeStringArray({orUnknown(_enclosure->productId),
                                          orUnknown(_enclosure->model) + ":" + orUnknown(_enclosure->serialNumber)}));
    instance.addProperty("NameFormat", "DNSName");
    if (auto const& address = _enclosure->address.lastKnown()) {
        instance.addProperty("ManagementIPAddress", *address);
        instance.addProperty("ManagementURL", "https://" + *address);
    }
    addIfKnown(instance, "RackName", _enclosure->rackName.lastKnown());
    addIfKnown(instance, "RackUID", _enclosure->rackId.lastKnown());
}

} // namespace ZMV
