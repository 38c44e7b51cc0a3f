// The enclosures behind an adapter.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

#include <string>

// Brings the list up to date with those among the devices.
void updateBoxes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices);

// Null when it is none of the list.
SasBoxRecord const* findBox(SasHbaRecord const& hba, host::SasAddress address);

// "1E" and "Port 1E", or "2" and "Index 2" for a port without a name.
std::string portName(host::SasDevice const& device);
std::string portText(host::SasDevice const& device);
