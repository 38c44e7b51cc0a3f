/*
 * Represents a fan redundancy group, leaving the general behavior to RedundancySet and adding the
 * fan-specific events and alerts.
 */
#pragma once

#include "FanMRA.h"
#include "RedundancySet.h"

namespace ZMV {

class ZMV_FanRedundancySet final : public RedundancySet {
public:
    ZMV_FanRedundancySet(Publisher const& publisher, int number, FanMRARedundancyDataObject const& record);

private:
    std::vector<int> findEvents(Change const& change) const override;
    Alert makeAlert(int event) const override;
};

} // namespace ZMV
