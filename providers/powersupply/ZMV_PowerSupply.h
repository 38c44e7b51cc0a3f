#pragma once

#include "InclusionFilter.h"
#include "PowerSupply.h"

namespace ZMV {

class ZMV_PowerSupply final : public PluggedDeviceElement, public Includable {
public:
    ZMV_PowerSupply(Publisher const& publisher, std::shared_ptr<PowerSupply> const& supply)
        : PluggedDeviceElement(publisher, "ZMV_PowerSupply", supply), _supply(supply)
    {
    }

    bool hasFailed() const override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    ElementStatus getElementStatus() const;
    ElementStatus readExtendedElementStatus() const;
    std::vector<int> findEvents(Change const& change) const override;
    Alert makeAlert(int event) const override;

    std::shared_ptr<PowerSupply const> const _supply;
};

} // namespace ZMV
