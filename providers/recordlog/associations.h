// The CIM associations between the event log, its entries and the server.
#pragma once

#include "Association.h"
#include "ZMV_ZELLogEntry.h"
#include "ZMV_ZELRecordLog.h"

namespace ZMV {

// clang-format off
using ZMV_ZELUseOfLog = AssociationOf<"ZMV_ZELUseOfLog",
    Role<"Antecedent", ZMV_ZELRecordLog>, Role<"Dependent", ComputerSystem>>;
using ZMV_ZELLogManagesRecord = AssociationOf<"ZMV_ZELLogManagesRecord",
    Role<"Log", ZMV_ZELRecordLog>, Role<"Record", ZMV_ZELLogEntry>>;
// clang-format on

} // namespace ZMV
