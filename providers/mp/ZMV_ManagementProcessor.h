#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

class ZMV_ManagementProcessor final : public NamedElement, public Includable {
public:
    ZMV_ManagementProcessor(Publisher const& publisher, std::shared_ptr<ManagementProcessor> const& processor)
        : NamedElement(publisher, "ZMV_ManagementProcessor", processor->id("ZMV_ManagementProcessor")),
          _processor(processor)
    {
    }

    void manageDynamic(Pass& pass) override;

    operationalStatus readStatus() const { return _processor->readState().processor; }
    bool isSilent() const { return _processor->isSilent(); }

private:
    // What the processor reports of itself.
    struct Troubles {
        bool loginThresholdExceeded = false;
        unsigned int selfTestError = 0;
    };

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addNetwork(CmpiCpp::CmpiInstance& instance) const;

    std::shared_ptr<ManagementProcessor> const _processor;
    Troubles _lastTroubles; // what alerts compare with
};

} // namespace ZMV
