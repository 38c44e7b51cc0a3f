// Reads the state of the enclosures behind a SAS adapter. Clients know them as boxes, for example "Port 1E Box 1".
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

#include <string>

// Updates hba.boxList from the devices that the adapter reports.
void updateBoxes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Returns the enclosure with this address, or null if there is none.
SasBoxRecord const* findBox(SasHbaRecord const& hba, host::SasAddress address);

// Returns the name of the adapter's port to which the device is connected, for example "1E". If the port has no name,
// returns its index, for example "2".
std::string getPortNameOrIndex(host::SasDevice const& device);
// Describes the port to which the device is connected: "Port 1E", or "Index 2" if the port has no name.
std::string describePort(host::SasDevice const& device);
