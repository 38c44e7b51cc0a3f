#pragma once

#include "FanMRA.h"
#include "RedundancySet.h"

namespace ZMV {

class ZMV_FanRedundancySet final : public RedundancySet {
public:
    ZMV_FanRedundancySet(Logger const& logger, std::string const& nameSpace, int number,
                         FanMRARedundancyDataObject const& group);

private:
    void sendAlerts(Change const& change, Pass const& pass) override;
};

} // namespace ZMV
