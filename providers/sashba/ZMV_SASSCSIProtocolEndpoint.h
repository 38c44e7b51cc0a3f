/*
 * Represents the SCSI endpoint of an adapter. It derives directly from Element, so it supplies its
 * own keys in addKeys().
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASSCSIProtocolEndpoint final : public Element {
public:
    ZMV_SASSCSIProtocolEndpoint(Publisher const& by, SasHbaRecord const& hba)
        : Element(by, "ZMV_SASSCSIProtocolEndpoint"), _hba(hba)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
