// Compares two states of a RAID controller and raises alerts for the differences.
#pragma once

#include "Pass.h"
#include "PublishedController.h"

namespace ZMV {

// Logs the changes of a controller and its devices, and raises alerts for changes of their status. Also raises alerts
// for new devices with serious problems.
//
// The lists of enclosures, drives and volumes can become available in different passes. If `newState` contains a list,
// but `previousState` doesn't, the function raises alerts for the problems that these devices already have.
//
// For a new controller, pass an empty state as `previousState`. The function then also raises alerts for the problems
// that the controller already has, but it logs nothing.
//
// Alerts about changes of the battery and the cache are also sent while alerts are disabled.
void raiseAlertsForChanges(Pass& pass, PublishedController const& publishedController, RilexState const& previousState,
                           RilexState const& newState, Logger const& logger);

} // namespace ZMV
