#include "ZMV_CacheMemory.h"

namespace ZMV {

namespace {

using Cache = CPUMRACacheObject;

// Returns a text like "Level 2 Unified Cache".
std::string getCacheDescription(Cache const& cache)
{
    return getValue(cache, &Cache::getCacheDescription).value_or("");
}

} // namespace

ZMV_CacheMemory::ZMV_CacheMemory(Publisher const& publisher, std::shared_ptr<Processor const> const& processor,
                                 Cache const& record)
    : DeviceElement(publisher, "ZMV_CacheMemory", processor->getName() + " " + getCacheDescription(record)),
      _processor(processor),
      _record(record)
{
}

void ZMV_CacheMemory::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description", "ElementName"}, getCacheDescription(_record));
    _processor->addStatusProperties(instance);
    addFixedEnabledState(instance);
    addIfKnownAs<uint64_t>(instance, "BlockSize", _record, &Cache::getBlockSize);
    addIfKnownAs<uint64_t>(instance, "NumberOfBlocks", _record, &Cache::getBlockNum);
    instance.addProperty("Primordial", false);
}

} // namespace ZMV
