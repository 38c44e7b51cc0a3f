#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_CacheMemory final : public DeviceElement {
public:
    ZMV_CacheMemory(Publisher const& publisher, std::shared_ptr<Processor const> const& processor,
                    CPUMRACacheObject const& record);

    CPUMRACacheObject const& getRecord() const { return _record; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
    CPUMRACacheObject const _record;
};

} // namespace ZMV
