#pragma once

#include "Element.h"
#include "ZELMRA.h"

namespace ZMV {

// Publishes the hardware event log as a whole, without its entries.
class ZMV_ZELRecordLog final : public IdentifiedElement {
public:
    static constexpr char const* id = "VRT:ZMV_ZELRecordLog:1";
    static constexpr char const* name = "ZEL record log";

    // The properties that are calculated from all entries of the log.
    struct Summary {
        uint64_t entryCount = 0;
        long newestCreationTime = 0; // in seconds since 1970; 0 if it is unknown
        logEntrySeverity worstSeverity = logEntrySeverity::unknown;
        // False if the log has never been read completely, or if entries were missing the last two times. The missing
        // entries may have a worse severity than worstSeverity.
        bool isComplete = false;
    };

    ZMV_ZELRecordLog(Publisher const& publisher, Summary const& summary)
        : IdentifiedElement(publisher, "ZMV_ZELRecordLog", id), _summary(summary)
    {
    }

private:
    ElementStatus getStatus() const;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Summary const _summary;
};

} // namespace ZMV
