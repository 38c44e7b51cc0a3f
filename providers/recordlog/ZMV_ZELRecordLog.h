#pragma once

#include "Element.h"
#include "ZELMRA.h"

namespace ZMV {

// The log as a whole.
class ZMV_ZELRecordLog final : public IdentifiedElement {
public:
    static constexpr char const* id = "VRT:ZMV_ZELRecordLog:1";
    static constexpr char const* name = "ZEL record log";

    // What its entries say together.
    struct Summary {
        uint64_t entries = 0;
        long newest = 0; // creation time
        logEntrySeverity worst = logEntrySeverity::unknown;
        bool isWhole = false; // else there may be worse
    };

    ZMV_ZELRecordLog(Publisher const& publisher, Summary const& summary)
        : IdentifiedElement(publisher, "ZMV_ZELRecordLog", id), _summary(summary)
    {
    }

private:
    ElementStatus status() const;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Summary const _summary;
};

} // namespace ZMV
