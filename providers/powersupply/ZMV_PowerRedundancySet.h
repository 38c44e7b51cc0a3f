#pragma once

#include "PowerSupplyMRA.h"
#include "RedundancySet.h"

#include <vector>

namespace ZMV {

class ZMV_PowerSupply;

class ZMV_PowerRedundancySet final : public RedundancySet {
public:
    ZMV_PowerRedundancySet(Publisher const& publisher, int number, PowerSupplyMRARedundancyDataObject const& record);

    void addMember(ZMV_PowerSupply const& supply) { _members.push_back(&supply); }
    // Returns true if the status of the set affects the status of the collection. This is the case if all power
    // supplies of the set are OK, or if at least one that isn't OK has not been excluded by clients.
    bool isIncluded() const;

private:
    std::vector<int> findEvents(Change const& change) const override;
    Alert makeAlert(int event) const override;

    std::vector<ZMV_PowerSupply const*> _members;
};

} // namespace ZMV
