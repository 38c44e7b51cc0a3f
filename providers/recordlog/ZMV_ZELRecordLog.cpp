#include "ZMV_ZELRecordLog.h"

namespace ZMV {

ElementStatus ZMV_ZELRecordLog::getStatus() const
{
    if (_summary.worstSeverity > logEntrySeverity::caution)
        return {operationalStatus::error, "ZEL log has at least one critical event"};
    if (_summary.worstSeverity == logEntrySeverity::caution)
        return {operationalStatus::degraded, "ZEL log has at least one degraded event"};
    if (!_summary.isComplete)
        return {operationalStatus::unknown, opstatusToString(operationalStatus::unknown)};
    return {operationalStatus::ok, "ZEL log has no critical or degraded events"};
}

void ZMV_ZELRecordLog::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Caption", name);
    instance.addProperty("Description", "Zaphel Event Ledger");
    addSameValue(instance, {"ElementName", "Name"}, name);
    instance.addProperty("MaxNumberOfRecords", uint64_t{0}); // 0: unknown
    instance.addProperty("LogState", uint16_t{2});           // 2: normal
    instance.addProperty("OverwritePolicy", uint16_t{2});    // 2: wraps when full
    instance.addProperty("RequestedState", uint16_t{5});     // 5: no change
    instance.addProperty("EnabledState", uint16_t{2});       // 2: enabled
    addHealthAndOperationalStatus(instance, getStatus());
    if (_summary.newestCreationTime != 0)
        instance.addProperty("TimeOfLastChange",
                             CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), _summary.newestCreationTime));
    instance.addProperty("CurrentNumberOfRecords", _summary.entryCount);
}

} // namespace ZMV
