/*
 * Describes an enclosure as a physical package, with serial number, manufacturer, model, location
 * and connector type all taken from one copy of its record.
 */
#include "ZMV_VZStorageEnclosure.h"

namespace ZMV {

void ZMV_VZStorageEnclosure::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 2;
    auto const enclosure = _enclosure->getRecord();
    // An empty text becomes "N/A", so these properties are present even if the enclosure doesn't
    // report a value.
    auto const addText = [&](char const* name, std::string const& text) {
        instance.addProperty(name, text.empty() ? "N/A" : text);
    };
    addText("SerialNumber", enclosure.getSerialNumber());
    addSameValue(instance, {"ElementName", "Name"}, describeLocation(enclosure));
    addText("Manufacturer", enclosure.getManufacturer());
    addText("Model", enclosure.getModel());
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("Description", "Rilex Enclosure Physical Package");
    instance.addProperty("RemovalConditions", notApplicable);
    instance.addProperty("Location", static_cast<uint16_t>(getConnectorType(enclosure)));
}

} // namespace ZMV
