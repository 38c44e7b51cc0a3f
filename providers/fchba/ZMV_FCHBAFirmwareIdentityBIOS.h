/*
 * Defines the option ROM variant of FcIdentity. Its ID is the same as that of the firmware
 * instance of the adapter, so only the class name distinguishes them.
 */
#pragma once

#include "FcIdentity.h"

namespace ZMV {

class ZMV_FCHBAFirmwareIdentityBIOS final : public FcIdentity {
public:
    ZMV_FCHBAFirmwareIdentityBIOS(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : FcIdentity(publisher, "ZMV_FCHBAFirmwareIdentityBIOS", adapter,
                     {"FC HBA Option ROM", SoftwareKind::bios, "System ROM"})
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
