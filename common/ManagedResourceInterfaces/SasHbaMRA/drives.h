// The drives behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

// Updates hba.phyDrvList from the devices that the adapter reports. A removed drive stays listed for one more update,
// so that callers see its last status. If areNewDrivesHotPlugged is true, new drives get two minutes to spin up.
void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool areNewDrivesHotPlugged);

// Updates hba.tapeCondition. Tape drives have no records of their own.
void updateTapeCondition(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Returns the drive that a RAID set refers to by this address, in this order of preference:
// 1. the drive that was last seen at the address, unless this drive is in another slot now
// 2. the drive in hba.membersByAddress, unless this drive is in another slot now
// 3. a new record
SasPhyDrvRecord& findOrAddDriveAt(SasHbaRecord& hba, host::SasAddress address);
