#include "ZMV_Memory.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_Memory::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRAOsMemoryObject;
    addEach(instance, {"ElementName", "Name", "Caption", "Purpose"}, "System Memory");
    instance.addProperty("Description", "Logical system memory");
    addFixedState(instance);
    addAs<uint16_t>(instance, "Access", _data, &Data::getAccess);
    addAs<uint64_t>(instance, "BlockSize", _data, &Data::getBlockSize);
    addAs<uint64_t>(instance, "ConsumableBlocks", _data, &Data::getConsumableBlocks);
    addAs<uint64_t>(instance, "NumberOfBlocks", _data, &Data::getNumberOfBlocks);
    addAs<uint64_t>(instance, "StartingAddress", _data, &Data::getStartingAddress);
    addAs<uint64_t>(instance, "EndingAddress", _data, &Data::getEndingAddress);
    addIfKnown(instance, "Primordial", _data, &Data::getPrimordial);
    addIfKnown(instance, "SequentialAccess", _data, &Data::getSequentialAccess);
    addIfKnown(instance, "Volatile", _data, &Data::getVolatile);
    addMemoryStatus(instance, _data);
}

} // namespace ZMV
