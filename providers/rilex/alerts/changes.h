// Compares two states of a RAID controller and raises alerts for the differences.
#pragma once

#include "Pass.h"
#include "PublishedController.h"

namespace ZMV {

// Raises alerts for problems that already exist when the data of a controller is read for the first time. The data of
// the controller itself and the lists of its enclosures, volumes and drives can become available in different passes.
// This function therefore checks only the data that `newState` contains, but `previousState` doesn't. For a new
// controller, `previousState` is empty.
void raiseAlertsForInitialProblems(Pass& pass, PublishedController const& publishedController,
                                   RilexState const& previousState, RilexState const& newState);

// Logs the changes of a controller and its devices, and raises alerts for changes of their status. Also raises alerts
// for new devices with serious problems. Unlike other alerts, those about the battery and the cache are also sent
// while alerts are disabled.
void raiseAlertsForChanges(Pass& pass, PublishedController const& publishedController, RilexState const& previousState,
                           RilexState const& newState, Logger const& logger);

} // namespace ZMV
