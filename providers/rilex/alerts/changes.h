// Compares two states of a RAID controller and raises alerts for the differences.
#pragma once

#include "Pass.h"
#include "PublishedController.h"

namespace ZMV {

// Raises alerts for problems in data that is known for the first time. This applies separately to the data of the
// controller and to the lists of enclosures, volumes and drives. It happens in the first pass, or later if the
// controller could not be read before.
void raiseAlertsForInitialProblems(Pass& pass, PublishedController const& publishedController,
                                   RilexState const& previousState, RilexState const& newState);

// Logs all changes of a controller and its devices, and raises alerts for changes of their status. Also raises alerts
// for new devices that have already failed. Alerts about the battery and the cache are sent even if alerts are
// disabled.
void raiseAlertsForChanges(Pass& pass, PublishedController const& publishedController, RilexState const& previousState,
                           RilexState const& newState, Logger const& logger);

} // namespace ZMV
