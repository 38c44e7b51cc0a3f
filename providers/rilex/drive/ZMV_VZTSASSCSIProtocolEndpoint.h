#pragma once

#include "DrivePath.h"
#include "elements.h"

namespace ZMV {

// The SCSI target at a SAS port of a drive.
class ZMV_VZTSASSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZTSASSCSIProtocolEndpoint(Publisher const& publisher, DrivePath const& path)
        : ArrayEndpoint(publisher, "ZMV_VZTSASSCSIProtocolEndpoint", path.drive->controller, path.makeId()), _path(path)
    {
    }

    RilexPhysicalPathStatusEnum getPathStatus() const { return _path.getStatus(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    DrivePath const _path;
};

} // namespace ZMV
