#pragma once

#include "Element.h"
#include "Volume.h"

namespace ZMV {

// The drives of a volume that has a spare drive. The status shows whether at least one spare drive is available.
class ZMV_VZStorageRedundancySet final : public IdentifiedElement {
public:
    ZMV_VZStorageRedundancySet(Publisher const& publisher, std::shared_ptr<Volume const> volume)
        : IdentifiedElement(publisher, "ZMV_VZStorageRedundancySet",
                            "ZMV_VZStorageRedundancySet-" + volume->makeIdentifier()),
          _volume(std::move(volume))
    {
    }

    void manageDynamic(Pass&) override;

private:
    enum class Status : uint16_t { unknown = 0, fullyRedundant = 2, redundancyLost = 4 };

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Volume const> const _volume;
    Status _status = Status::fullyRedundant;
};

} // namespace ZMV
