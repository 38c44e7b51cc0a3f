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
    // Returns false if some power supplies of the set have problems, but clients have excluded all of these power
    // supplies. In this case, the status of the set doesn't affect the status of the collection.
    bool isIncluded() const;

private:
    std::vector<int> findEvents(Change const& change) const override;
    Alert makeAlert(int event) const override;

    std::vector<ZMV_PowerSupply const*> _members;
};

} // namespace ZMV
