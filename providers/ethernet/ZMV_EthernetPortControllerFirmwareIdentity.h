/*
 * Ties one adapter to the element for its firmware.
 */
#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the firmware version of an adapter.
class ZMV_EthernetPortControllerFirmwareIdentity final : public IdentifiedElement {
public:
    // The adapter must not be null, because its makeId() supplies the ID of the element.
    ZMV_EthernetPortControllerFirmwareIdentity(Publisher const& publisher,
                                               std::shared_ptr<NetworkAdapter const> const& adapter)
        : IdentifiedElement(publisher, "ZMV_EthernetPortControllerFirmwareIdentity",
                            adapter->makeId("ZMV_EthernetPortControllerFirmwareIdentity")),
          _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    // Shared ownership keeps the adapter alive as long as this element, so addProperties() can
    // read its record.
    std::shared_ptr<NetworkAdapter const> const _adapter;
};

} // namespace ZMV
