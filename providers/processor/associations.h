// How the processors' objects hang together.
#pragma once

#include "Association.h"
#include "ZMV_CacheMemory.h"
#include "ZMV_HardwareThread.h"
#include "ZMV_Processor.h"
#include "ZMV_ProcessorCapabilities.h"
#include "ZMV_ProcessorChip.h"
#include "ZMV_ProcessorCollection.h"
#include "ZMV_ProcessorCore.h"
#include "ZMV_ProcessorLocation.h"

namespace ZMV {

// How the processor uses the cache.
inline void addCacheUse(CmpiCpp::CmpiInstance& instance, ZMV_CacheMemory const& memory)
{
    using Cache = CPUMRACacheObject;
    auto const& cache = memory.cache();
    addIfKnownAs<uint16_t>(instance, "Level", cache, &Cache::getCacheLevel);
    addIfKnownAs<uint16_t>(instance, "WritePolicy", cache, &Cache::getWritePolicy);
    addIfKnownAs<uint16_t, unsigned int>(instance, "CacheType", cache, &Cache::getCurrentCacheType);
    addIfKnownAs<uint16_t>(instance, "ReadPolicy", cache, &Cache::getReadPolicy);
    addIfKnownAs<uint16_t>(instance, "Associativity", cache, &Cache::getAssociativity);
}

// clang-format off
using ZMV_HostedProcessorCollection = AssociationOf<"ZMV_HostedProcessorCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_ProcessorCollection>>;
using ZMV_MemberOfProcessorCollection = AssociationOf<"ZMV_MemberOfProcessorCollection",
    Role<"Collection", ZMV_ProcessorCollection>, Role<"Member", ZMV_Processor>>;
using ZMV_SystemProcessor = AssociationOf<"ZMV_SystemProcessor",
    Role<"PartComponent", ZMV_Processor>, Role<"GroupComponent", ComputerSystem>>;
using ZMV_ProcessorElementCapabilities = AssociationOf<"ZMV_ProcessorElementCapabilities",
    Role<"ManagedElement", ZMV_Processor>, Role<"Capabilities", ZMV_ProcessorCapabilities>>;
using ZMV_RealizesProcessor = AssociationOf<"ZMV_RealizesProcessor",
    Role<"Antecedent", ZMV_ProcessorChip>, Role<"Dependent", ZMV_Processor>>;
using ZMV_SystemPhysicalProcessor = AssociationOf<"ZMV_SystemPhysicalProcessor",
    Role<"PartComponent", ZMV_ProcessorChip>, Role<"GroupComponent", Chassis>>;
using ZMV_ProcessorElementLocation = AssociationOf<"ZMV_ProcessorElementLocation",
    Role<"PhysicalLocation", ZMV_ProcessorLocation>, Role<"Element", ZMV_ProcessorChip>>;
using ZMV_ProcessorCoreComponent = AssociationOf<"ZMV_ProcessorCoreComponent",
    Role<"GroupComponent", ZMV_Processor>, Role<"PartComponent", ZMV_ProcessorCore>>;
using ZMV_HWThreadComponent = AssociationOf<"ZMV_HWThreadComponent",
    Role<"GroupComponent", ZMV_ProcessorCore>, Role<"PartComponent", ZMV_HardwareThread>>;
using ZMV_AssociatedProcessorCacheMemory = AssociationWithProperties<AssociationOf<"ZMV_AssociatedProcessorCacheMemory",
    Role<"Antecedent", ZMV_CacheMemory>, Role<"Dependent", ZMV_Processor>>,
    ZMV_CacheMemory const&, addCacheUse>;
// clang-format on

} // namespace ZMV
