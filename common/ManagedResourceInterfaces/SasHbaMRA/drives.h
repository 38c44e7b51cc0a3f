// The drives behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

// Brings the list up to date with those among the devices. A drive that has gone stays listed for one pass more, so
// that its status can be seen. One that comes "at work" has been plugged in.
void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool atWork);

// Tape drives have no records, but they count in the condition of their adapter.
void updateTapes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// The drive that a RAID set means by an address: the one that is there, else the last that was, else a new record. One
// that was only tried there, and is elsewhere now, doesn't count.
SasPhyDrvRecord& driveAt(SasHbaRecord& hba, host::SasAddress address);
