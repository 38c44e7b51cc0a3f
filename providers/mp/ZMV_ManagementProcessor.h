#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

class ZMV_ManagementProcessor final : public NamedElement, public Includable {
public:
    ZMV_ManagementProcessor(Publisher const& publisher, std::shared_ptr<ManagementProcessor> const& processor)
        : NamedElement(publisher, "ZMV_ManagementProcessor", processor->makeId("ZMV_ManagementProcessor")),
          _processor(processor)
    {
    }

    // Updates the data of the management processor, and raises alerts about new problems.
    void manageDynamic(Pass& pass) override;

    operationalStatus readStatus() const { return _processor->readState().processorStatus; }
    bool isNicConditionUnknown() const { return _processor->isNicConditionUnknown(); }

private:
    struct Problems {
        bool loginThresholdExceeded = false;
        unsigned int selfTestError = 0;
    };

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addNetworkProperties(CmpiCpp::CmpiInstance& instance) const;

    std::shared_ptr<ManagementProcessor> const _processor;
    Problems _lastProblems; // alerts have already been raised about these problems
};

} // namespace ZMV
