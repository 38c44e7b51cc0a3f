#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the name and the version of the driver of an adapter.
class ZMV_EthernetPortControllerSoftwareIdentity final : public IdentifiedElement {
public:
    ZMV_EthernetPortControllerSoftwareIdentity(Publisher const& publisher,
                                               std::shared_ptr<NetworkAdapter const> const& adapter)
        : IdentifiedElement(publisher, "ZMV_EthernetPortControllerSoftwareIdentity",
                            adapter->makeId("ZMV_EthernetPortControllerSoftwareIdentity")),
          _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkAdapter const> const _adapter;
};

} // namespace ZMV
