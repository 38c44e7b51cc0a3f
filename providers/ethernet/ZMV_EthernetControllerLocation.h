#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the location of an adapter, for example a slot or the system board.
class ZMV_EthernetControllerLocation final : public LocationElement {
public:
    ZMV_EthernetControllerLocation(Publisher const& publisher, std::shared_ptr<NetworkAdapter const> const& adapter);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkAdapter const> const _adapter;
};

} // namespace ZMV
