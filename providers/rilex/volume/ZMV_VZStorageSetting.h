#pragma once

#include "Element.h"
#include "Volume.h"

namespace ZMV {

// The redundancy that a volume should have according to its RAID level.
class ZMV_VZStorageSetting final : public IdentifiedElement {
public:
    ZMV_VZStorageSetting(Publisher const& publisher, std::shared_ptr<Volume const> volume)
        : IdentifiedElement(publisher, "ZMV_VZStorageSetting", "ZMV_VZStorageSetting-" + volume->makeIdentifier()),
          _volume(std::move(volume))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Volume const> const _volume;
};

} // namespace ZMV
