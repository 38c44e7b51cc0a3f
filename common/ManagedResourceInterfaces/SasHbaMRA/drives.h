// The drives behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

// Updates hba.phyDrvList from the devices that the adapter reports. A removed drive stays listed for one more update,
// so that callers see its last status. If areNewDrivesHotPlugged is true, new drives get two minutes to spin up.
void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool areNewDrivesHotPlugged);

// Updates hba.tapeCondition. Tape drives have no records of their own.
void updateTapeCondition(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Returns the drive that a RAID set refers to by this address. Normally, this is the drive that was last seen at the
// address. If that drive has been moved to another slot, returns the drive at this address that belonged to a RAID set
// before. If that drive is unknown or has moved, too, adds a record.
SasPhyDrvRecord& findOrAddDriveAt(SasHbaRecord& hba, host::SasAddress address);
