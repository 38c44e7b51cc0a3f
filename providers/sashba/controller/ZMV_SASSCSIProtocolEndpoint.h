#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASSCSIProtocolEndpoint final : public EndpointElement {
public:
    ZMV_SASSCSIProtocolEndpoint(Publisher const& publisher, SasHbaRecord const& hba)
        : EndpointElement(publisher, "ZMV_SASSCSIProtocolEndpoint", hba.name), _hba(hba)
    {
    }

private:
    SystemName getSystemName() const override { return getArraySystemName(_hba); }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
