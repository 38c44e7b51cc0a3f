/*
 * Declares the CIM element for management processor firmware. It shares ownership of the
 * ManagementProcessor and derives its identifier from it, so the processor pointer must not be
 * null.
 */
#pragma once

#include "Element.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

class ZMV_MPFirmware final : public IdentifiedElement {
public:
    ZMV_MPFirmware(Publisher const& publisher, std::shared_ptr<ManagementProcessor> const& processor)
        : IdentifiedElement(publisher, "ZMV_MPFirmware", processor->makeId("ZMV_MPFirmware")), _processor(processor)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<ManagementProcessor> const _processor;
};

} // namespace ZMV
