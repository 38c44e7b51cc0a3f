/*
 * Defines the location instance of an adapter. Its key consists of node WWN, serial number and
 * adapter number, so two adapters of a card with equal WWNs still get different keys.
 */
#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

class ZMV_FCHBALocation final : public LocationElement {
public:
    ZMV_FCHBALocation(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : LocationElement(publisher, "ZMV_FCHBALocation", adapter->getIdWithSerialNumber(), adapter->getLocationText()),
          _adapter(adapter)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcAdapter const> const _adapter;
};

} // namespace ZMV
