#include "ZMV_VZMediaAccessStatData.h"

namespace ZMV {

void ZMV_VZMediaAccessStatData::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const drive = _drive->getRecord();
    instance.addProperty("SampleInterval", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), 0, true));
    instance.addProperty("ElementName", describeLocation(drive));
    auto const statistics = drive.getDiskStatistics();
    for (auto const& counter : RilexDiskStats::getCounters()) {
        if (auto const value = statistics.*counter.value; value != RilexDiskStats::notReported)
            instance.addProperty(counter.name, value);
    }
}

} // namespace ZMV
