// The drives behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

// Brings the list up to date with those among the devices. A drive that has gone stays listed for one pass more, so
// that its status can be seen.
void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Tape drives have no records, but they count in the condition of their adapter.
void updateTapes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// The record of the drive that has the address, a new one when there is none. SATA drives have the address of their
// slot, so there may have been several: the one with the serial number; without a number the one that is there, else
// the last.
SasPhyDrvRecord& driveAt(SasHbaRecord& hba, host::SasAddress address, std::string const& serialNumber = "");
