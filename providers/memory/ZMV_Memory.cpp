/*
 * Describes the system memory with fixed names and an enabled state, followed by the values and
 * the status from the record that the constructor has stored.
 */
#include "ZMV_Memory.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_Memory::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRAOsMemoryObject;
    addSameValue(instance, {"ElementName", "Name", "Caption", "Purpose"}, "System Memory");
    instance.addProperty("Description", "Logical system memory");
    addFixedEnabledState(instance);
    // A value that the adapter doesn't supply is left out here, whereas ZMV_MemoryBoard publishes
    // a default for it. The template argument sets the integer type of the property.
    addIfKnownAs<uint16_t>(instance, "Access", _data, &Data::getAccess);
    addIfKnownAs<uint64_t>(instance, "BlockSize", _data, &Data::getBlockSize);
    addIfKnownAs<uint64_t>(instance, "ConsumableBlocks", _data, &Data::getConsumableBlocks);
    addIfKnownAs<uint64_t>(instance, "NumberOfBlocks", _data, &Data::getNumberOfBlocks);
    addIfKnownAs<uint64_t>(instance, "StartingAddress", _data, &Data::getStartingAddress);
    addIfKnownAs<uint64_t>(instance, "EndingAddress", _data, &Data::getEndingAddress);
    addIfKnown(instance, "Primordial", _data, &Data::getPrimordial);
    addIfKnown(instance, "SequentialAccess", _data, &Data::getSequentialAccess);
    addIfKnown(instance, "Volatile", _data, &Data::getVolatile);
    addMemoryStatus(instance, _data);
}

} // namespace ZMV
