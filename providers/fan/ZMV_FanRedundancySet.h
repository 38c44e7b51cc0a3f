#pragma once

#include "FanMRA.h"
#include "RedundancySet.h"

namespace ZMV {

class ZMV_FanRedundancySet final : public RedundancySet {
public:
    ZMV_FanRedundancySet(Publisher const& by, int number, FanMRARedundancyDataObject const& group);

private:
    std::vector<int> eventsOf(Change const& change) const override;
    Alert alertOf(int event) const override;
};

} // namespace ZMV
