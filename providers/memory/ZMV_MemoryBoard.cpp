/*
 * Describes a memory board by its display name and the values of its record, with defaults for
 * missing values.
 */
#include "ZMV_MemoryBoard.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_MemoryBoard::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRAMemBoardSlotObject;
    addSameValue(instance, {"Name", "Caption", "ElementName", "Description"}, getDisplayName());
    instance.addProperty("VendorCompatibilityStrings", makeStringArray({"VRT:MemoryBoard"}));
    // The first argument is published if the adapter returns no value, so clients find the
    // property either way. For counts and sizes it is -1, which can't be confused with a real 0.
    addValueOrDefault<bool>(false, instance, "HostingBoard", _data, &Data::getHostingBoard);
    addValueOrDefault<uint16_t>(1, instance, "Locked", _data, &Data::getLocked);
    addValueOrDefault<int32_t>(-1, instance, "NumberOfSockets", _data, &Data::getNumberOfSockets);
    addValueOrDefault<uint16_t>(0, instance, "RemovalConditions", _data, &Data::getRemovalConditions);
    addValueOrDefault<uint16_t>(0, instance, "PackageType", _data, &Data::getPackageType);
    addValueOrDefault<int32_t>(-1, instance, "TotalMemory", _data, &Data::getTotalMemory);
    addValueOrDefault<int32_t>(-1, instance, "AvailableMemory", _data, &Data::getAvailableMemory);
    addMemoryStatus(instance, _data);
}

} // namespace ZMV
