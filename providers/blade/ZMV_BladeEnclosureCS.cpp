#include "ZMV_BladeEnclosureCS.h"

namespace ZMV {

using Data = BladeMRADataObject;

void ZMV_BladeEnclosureCS::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& data = _enclosure->data;

    addIfKnown(instance, "EnclosureName", data, &Data::getEnclosureName);
    addEach(instance, {"Caption", "Description", "ElementName"}, _enclosure->name());
    addState(instance, _enclosure->status());
    addFixedState(instance);
    instance.addProperty("Dedicated", numberArray({2})); // other
    instance.addProperty("OtherDedicatedDescriptions", textArray({"Modular"}));
    addIfKnown(instance, "ProductID", data, &Data::getEnclosureProdID);
    addIfKnown(instance, "SerialNumber", data, &Data::getEnclosureSerial);
    instance.addProperty("IdentifyingDescriptions", textArray({"VRT:ProductID", "CIM:Model:SerialNumber"}));
    instance.addProperty("OtherIdentifyingInfo", textArray({_enclosure->text(&Data::getEnclosureProdID),
                                                            _enclosure->text(&Data::getEnclosureModel) + ":" +
                                                                _enclosure->text(&Data::getEnclosureSerial)}));
    instance.addProperty("NameFormat", "DNSName");
    if (auto const address = valueOf(data, &Data::getEnclosureIP)) {
        instance.addProperty("ManagementIPAddress", *address);
        instance.addProperty("ManagementURL", "https://" + *address);
    }
    addIfKnown(instance, "RackName", data, &Data::getRackName);
    addIfKnown(instance, "RackUID", data, &Data::getRackUUID);
}

} // namespace ZMV
