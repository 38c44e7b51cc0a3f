// Internal functions of the simulated BMC. Programs that access the BMC only need orbmc.h.
#pragma once

#include "orbmc.h"

#include <SimulatedOperation.h>

// Simulates a request to the BMC by calling "work", and returns the result. The BMC processes one request at a time.
// Fields in the server's description (see machines/README.md) can simulate failures:
// - If the field "reachable" of the BMC is false, this function returns BMC_ERROR.
// - If the section "failures" contains an error code for this operation and target, this function returns the code.
//   The target is, for example, the name of a sensor.
int performRequest(char const* operation, std::string const& target, std::function<int()> const& work);

// Changes a field in a section of the BMC's description, for example a variable in the section "variables".
void storeField(std::string const& section, std::string const& name, machine::Json const& value);

// Converts the field "location" of a part, such as "85-FF-03". Missing bytes at the end are set to 0xFF. Returns
// BMC_physloc_NULL if the part has no such field.
physloc_t readLocation(machine::Json const& part);

// Makes a record for each sensor in the server's description, and adds the records to bmc.sensors in the order of the
// description.
void addSensorRecords(machine::Json const& sensors, BMC_t& bmc);
