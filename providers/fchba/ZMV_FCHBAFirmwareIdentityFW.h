/*
 * Defines the firmware variant of FcIdentity. The Kind passed here determines the caption,
 * software kind and category that the base class adds to the instance.
 */
#pragma once

#include "FcIdentity.h"

namespace ZMV {

class ZMV_FCHBAFirmwareIdentityFW final : public FcIdentity {
public:
    ZMV_FCHBAFirmwareIdentityFW(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : FcIdentity(publisher, "ZMV_FCHBAFirmwareIdentityFW", adapter,
                     {"FC HBA Firmware", SoftwareKind::firmware, "Storage Device"})
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
