// What all operations of the simulated controller share.
#pragma once

#include "orbmc.h"

#include <SimulatedOperation.h>

// machine::simulateOperation by a controller that answers one request at a time, and none while it is out of reach.
int ask(char const* operation, std::string const& what, std::function<int()> const& work);

// Keeps something in the controller's memory.
void keep(std::string const& section, std::string const& name, machine::Json const& value);

// The fact "location" by its bytes ("85-FF-03"); bytes left out at the end are not set.
physloc_t locationOf(machine::Json const& facts);

// The sensor data records of a description, in its order.
void describeSensors(machine::Json const& sensors, BMC_t& bmc);
