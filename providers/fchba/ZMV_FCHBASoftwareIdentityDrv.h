#pragma once

#include "FcIdentity.h"

namespace ZMV {

class ZMV_FCHBASoftwareIdentityDrv final : public FcIdentity {
public:
    ZMV_FCHBASoftwareIdentityDrv(Publisher const& publisher, std::shared_ptr<FcAdapter const> const& adapter)
        : FcIdentity(publisher, "ZMV_FCHBASoftwareIdentityDrv", adapter,
                     {"FC HBA Driver", SoftwareKind::driver, "Storage Fiber Channel"})
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
