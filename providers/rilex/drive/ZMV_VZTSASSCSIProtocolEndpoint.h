#pragma once

#include "DrivePath.h"
#include "elements.h"

namespace ZMV {

// The drive's end of a connection, as SCSI sees it.
class ZMV_VZTSASSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZTSASSCSIProtocolEndpoint(Publisher const& by, DrivePath const& path)
        : ArrayEndpoint(by, "ZMV_VZTSASSCSIProtocolEndpoint", path.drive->controller, path.id()),
          _index(path.index),
          _status(path.path.getStatus())
    {
    }

    RilexPhysicalPathStatusEnum pathStatus() const { return _status; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    size_t const _index;
    RilexPhysicalPathStatusEnum const _status;
};

} // namespace ZMV
