/*
 * Describes the enclosure with the values last read into the Enclosure object that this element
 * shares with others. A value that is still unknown leaves its property out, except in
 * OtherIdentifyingInfo, where a placeholder text takes its place.
 */
#include "ZMV_BladeEnclosureCS.h"

namespace ZMV {

void ZMV_BladeEnclosureCS::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addIfKnown(instance, "EnclosureName", _enclosure->name.lastKnown());
    addSameValue(instance, {"Caption", "Description", "ElementName"}, _enclosure->getTitle());
    addHealthAndOperationalStatus(instance, _enclosure->getStatus());
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({2})); // other
    instance.addProperty("OtherDedicatedDescriptions", makeStringArray({"Modular"}));
    addIfKnown(instance, "ProductID", _enclosure->productId.lastKnown());
    addIfKnown(instance, "SerialNumber", _enclosure->serialNumber.lastKnown());
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"VRT:ProductID", "CIM:Model:SerialNumber"}));
    // The entries pair by position with IdentifyingDescriptions: product ID first, then model and
    // serial number joined by a colon. Leaving out an unknown product ID would move the second
    // entry under the wrong description.
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({getTextOrUnknown(_enclosure->productId),
                                                                  getTextOrUnknown(_enclosure->model) + ":" +
                                                                      getTextOrUnknown(_enclosure->serialNumber)}));
    instance.addProperty("NameFormat", "DNSName");
    // The URL is derived from the address, so both are published or neither.
    if (auto const& address = _enclosure->address.lastKnown()) {
        instance.addProperty("ManagementIPAddress", *address);
        instance.addProperty("ManagementURL", "https://" + *address);
    }
    addIfKnown(instance, "RackName", _enclosure->rackName.lastKnown());
    addIfKnown(instance, "RackUID", _enclosure->rackId.lastKnown());
}

} // namespace ZMV
