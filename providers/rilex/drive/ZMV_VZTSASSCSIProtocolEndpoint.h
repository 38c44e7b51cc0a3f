#pragma once

#include "DrivePath.h"
#include "elements.h"

namespace ZMV {

// The drive's end of a connection, as SCSI sees it.
class ZMV_VZTSASSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZTSASSCSIProtocolEndpoint(Publisher const& publisher, DrivePath const& path)
        : ArrayEndpoint(publisher, "ZMV_VZTSASSCSIProtocolEndpoint", path.drive->controller, path.id()), _path(path)
    {
    }

    RilexPhysicalPathStatusEnum pathStatus() const { return _path.status(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    DrivePath const _path;
};

} // namespace ZMV
