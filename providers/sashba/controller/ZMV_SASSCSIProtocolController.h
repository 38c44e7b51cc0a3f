#pragma once

#include "elements.h"

namespace ZMV {

// The SCSI controller through which the host accesses the volumes.
class ZMV_SASSCSIProtocolController final : public ArrayDevice {
public:
    ZMV_SASSCSIProtocolController(Publisher const& publisher, SasHbaRecord const& hba)
        : ArrayDevice(publisher, "ZMV_SASSCSIProtocolController", hba.name, hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
