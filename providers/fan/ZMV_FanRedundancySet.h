#pragma once

#include "FanMRA.h"
#include "RedundancySet.h"

namespace ZMV {

class ZMV_FanRedundancySet final : public RedundancySet {
public:
    ZMV_FanRedundancySet(Publisher const& by, int number, FanMRARedundancyDataObject const& group);

private:
    void sendAlerts(Change const& change, CmpiCpp::CmpiContext const& context) override;
};

} // namespace ZMV
