#pragma once

#include "Association.h"
#include "ZMV_VZISASSCSIProtocolEndpoint.h"
#include "ZMV_VZStorageExtent.h"
#include "ZMV_VZTSASSCSIProtocolEndpoint.h"

namespace ZMV {

// Connects a port of the controller, a port of a drive, and the storage space on this drive.
class ZMV_VZSCSIInitiatorTargetLogicalUnitPath final : public Association {
public:
    ZMV_VZSCSIInitiatorTargetLogicalUnitPath(Publisher const& publisher,
                                             ZMV_VZISASSCSIProtocolEndpoint const& initiator,
                                             ZMV_VZTSASSCSIProtocolEndpoint const& target,
                                             ZMV_VZStorageExtent const& logicalUnit)
        : Association(publisher, "ZMV_VZSCSIInitiatorTargetLogicalUnitPath",
                      {{"Initiator", initiator}, {"Target", target}, {"LogicalUnit", logicalUnit}}),
          _target(target)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        instance.addProperty("State", static_cast<uint32_t>(_target.getPathStatus()));
    }

    ZMV_VZTSASSCSIProtocolEndpoint const& _target;
};

} // namespace ZMV
