// Reads the state of the drives and tape drives behind a SAS adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

// Updates hba.phyDrvList from the devices that the adapter reports. A removed drive stays listed for one more update,
// so that callers see its last status. If areNewDrivesHotPlugged is true, new drives get two minutes to spin up.
void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool areNewDrivesHotPlugged);

// Updates hba.tapeCondition. Tape drives have no records of their own.
void updateTapeCondition(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Returns the record of the drive that a RAID set refers to by an address. Prefers the drive that was last seen at the
// address, and otherwise returns the drive in hba.membersByAddress. Ignores a drive that has another address now. Adds
// a new record if neither drive can be used.
SasPhyDrvRecord& findOrAddDriveAt(SasHbaRecord& hba, host::SasAddress address);
