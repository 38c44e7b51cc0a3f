#include "ZMV_BladeEnclosureCS.h"

namespace ZMV {

void ZMV_BladeEnclosureCS::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addIfKnown(instance, "EnclosureName", _enclosure->name.last());
    addEach(instance, {"Caption", "Description", "ElementName"}, _enclosure->getTitle());
    addState(instance, _enclosure->getStatus());
    addFixedState(instance);
    instance.addProperty("Dedicated", numberArray({2})); // other
    instance.addProperty("OtherDedicatedDescriptions", textArray({"Modular"}));
    addIfKnown(instance, "ProductID", _enclosure->productId.last());
    addIfKnown(instance, "SerialNumber", _enclosure->serialNumber.last());
    instance.addProperty("IdentifyingDescriptions", textArray({"VRT:ProductID", "CIM:Model:SerialNumber"}));
    instance.addProperty("OtherIdentifyingInfo", textArray({getTextOrUnknown(_enclosure->productId),
                                                            getTextOrUnknown(_enclosure->model) + ":" +
                                                                getTextOrUnknown(_enclosure->serialNumber)}));
    instance.addProperty("NameFormat", "DNSName");
    if (auto const& address = _enclosure->address.last()) {
        instance.addProperty("ManagementIPAddress", *address);
        instance.addProperty("ManagementURL", "https://" + *address);
    }
    addIfKnown(instance, "RackName", _enclosure->rackName.last());
    addIfKnown(instance, "RackUID", _enclosure->rackId.last());
}

} // namespace ZMV
