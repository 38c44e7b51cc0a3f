#include "ZMV_CacheMemory.h"

namespace ZMV {

namespace {

using Cache = CPUMRACacheObject;

// "Level 2 Unified Cache"
std::string descriptionOf(Cache const& cache)
{
    return getValue(cache, &Cache::getCacheDescription).value_or("");
}

} // namespace

ZMV_CacheMemory::ZMV_CacheMemory(Publisher const& publisher, std::shared_ptr<Processor const> const& processor,
                                 Cache const& given)
    : DeviceElement(publisher, "ZMV_CacheMemory", processor->name() + " " + descriptionOf(given)),
      _processor(processor),
      _cache(given)
{
}

void ZMV_CacheMemory::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description", "ElementName"}, descriptionOf(_cache));
    _processor->addAllStatusProperties(instance);
    addFixedEnabledState(instance);
    addIfKnownAs<uint64_t>(instance, "BlockSize", _cache, &Cache::getBlockSize);
    addIfKnownAs<uint64_t>(instance, "NumberOfBlocks", _cache, &Cache::getBlockNum);
    instance.addProperty("Primordial", false);
}

} // namespace ZMV
