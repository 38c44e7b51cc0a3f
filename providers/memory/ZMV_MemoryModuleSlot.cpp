/*
 * Fills the CIM instance of a module socket from its place, its record and fixed connector values.
 */
#include "ZMV_MemoryModuleSlot.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_MemoryModuleSlot::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Name", "Caption", "ElementName", "Description", "ConnectorDescription"},
                 _place.makeDisplayName("Memory Module "));
    addIfKnown(instance, "Number", _data, &MemoryMRAMemModuleSlotObject::getSocketNumber);
    instance.addProperty("ConnectorGender", uint16_t{3}); // 3: female
    instance.addProperty("ConnectorLayout", uint16_t{1});
    // A status value that the record lacks is still published, as 0 or "Memory module status:
    // Unknown".
    addSlotStatus(instance, _data);
}

} // namespace ZMV
