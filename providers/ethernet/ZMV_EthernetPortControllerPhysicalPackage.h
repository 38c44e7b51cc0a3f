#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes an adapter as a physical part: a card or an embedded controller.
class ZMV_EthernetPortControllerPhysicalPackage final : public PhysicalElement {
public:
    ZMV_EthernetPortControllerPhysicalPackage(Publisher const& publisher,
                                              std::shared_ptr<NetworkAdapter const> const& adapter)
        : PhysicalElement(publisher, "ZMV_EthernetPortControllerPhysicalPackage",
                          adapter->makeId("ZMV_EthernetPortControllerPhysicalPackage")),
          _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkAdapter const> const _adapter;
};

} // namespace ZMV
