#pragma once

#include "Association.h"
#include "ZMV_VZISASSCSIProtocolEndpoint.h"
#include "ZMV_VZStorageExtent.h"
#include "ZMV_VZTSASSCSIProtocolEndpoint.h"

namespace ZMV {

// The way from a port of the controller to the space on a drive.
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
        instance.addProperty("State", static_cast<uint32_t>(_target.pathStatus()));
    }

    ZMV_VZTSASSCSIProtocolEndpoint const& _target;
};

} // namespace ZMV
