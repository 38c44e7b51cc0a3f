#include "ZMV_CacheMemory.h"

namespace ZMV {

namespace {

using Cache = CPUMRACacheObject;

// "Level 2 Unified Cache"
std::string descriptionOf(Cache const& cache)
{
    return valueOf(cache, &Cache::getCacheDescription).value_or("");
}

} // namespace

ZMV_CacheMemory::ZMV_CacheMemory(Publisher const& by, std::shared_ptr<Processor const> const& processor,
                                 Cache const& given)
    : DeviceElement(by, "ZMV_CacheMemory", processor->name() + " " + descriptionOf(given)),
      _processor(processor),
      _cache(given)
{
}

void ZMV_CacheMemory::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "Description", "ElementName"}, descriptionOf(_cache));
    _processor->addStatus(instance);
    addFixedState(instance);
    addAs<uint64_t>(instance, "BlockSize", _cache, &Cache::getBlockSize);
    addAs<uint64_t>(instance, "NumberOfBlocks", _cache, &Cache::getBlockNum);
    instance.addProperty("Primordial", false);
}

} // namespace ZMV
