// The enclosures behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

#include <string>

// Brings the list up to date with those among the devices.
void updateBoxes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Null when it is none of the list.
SasBoxRecord const* findBox(SasHbaRecord const& hba, host::SasAddress address);

// "Port 1E", or "Index 2" for a port without a name.
std::string portText(host::SasDevice const& device);
