#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

class ZMV_ManagementProcessor final : public NamedElement, public Includable {
public:
    // Only one of several processors reports what has been wrong before alerts were on.
    ZMV_ManagementProcessor(Publisher const& by, std::shared_ptr<ManagementProcessor> const& processor,
                            bool reportsStart);

    void manageDynamic(Pass const& pass) override;

    operationalStatus readStatus() const { return _processor->readState().processor; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addNetwork(CmpiCpp::CmpiInstance& instance) const;

    std::shared_ptr<ManagementProcessor> const _processor;
    bool _reportsStart;
    int _failedReadings = 0; // in a row
};

} // namespace ZMV
