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

// Adds properties of a cache, such as its level, to the association between the cache and its processor. CIM defines
// these properties for the association, not for the cache.
inline void addCacheProperties(CmpiCpp::CmpiInstance& association, ZMV_CacheMemory const& cache)
{
    using Cache = CPUMRACacheObject;
    auto const& record = cache.getRecord();
    addIfKnownAs<uint16_t>(association, "Level", record, &Cache::getCacheLevel);
    addIfKnownAs<uint16_t>(association, "WritePolicy", record, &Cache::getWritePolicy);
    addIfKnownAs<uint16_t, unsigned int>(association, "CacheType", record, &Cache::getCurrentCacheType);
    addIfKnownAs<uint16_t>(association, "ReadPolicy", record, &Cache::getReadPolicy);
    addIfKnownAs<uint16_t>(association, "Associativity", record, &Cache::getAssociativity);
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
    ZMV_CacheMemory const&, addCacheProperties>;
// clang-format on

} // namespace ZMV
