/*
 * Describes the slot of a memory board, mainly by a name that is built from its location.
 */
#include "ZMV_MemoryBoardSlot.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_MemoryBoardSlot::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRAMemBoardSlotObject;
    auto const name = _place.makeDisplayName("Memory Board Slot ", "Unknown [instance id:0]");
    auto const number = getValue(_data, &Data::getNumber);
    // An unknown number is published as 0.
    instance.addProperty("Number", number.value_or(0));
    addSameValue(instance,
                 {"Name", "Caption", "ElementName", "Description", "ConnectorDescription", "OtherIdentifyingInfo"},
                 name);
    // Only a slot without a number is published as type "other", with its name as the explanation.
    // For a numbered slot, neither property is set here.
    if (!number) {
        instance.addProperty("ConnectorType", makeUint16Array({1})); // 1: other
        instance.addProperty("OtherTypeDescription", name);
    }
    addValueOrDefault<uint16_t>(1, instance, "ConnectorLayout", _data, &Data::getConnectorLayout);
    instance.addProperty("ConnectorGender", uint16_t{3}); // 3: female
    instance.addProperty("SupportsHotPlug", false);
    addSlotStatus(instance, _data);
}

} // namespace ZMV
