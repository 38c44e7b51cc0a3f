// When alerts about a controller and what hangs on it are raised: by the difference of two of its states.
#pragma once

#include "Pass.h"
#include "PublishedController.h"

namespace ZMV {

// Of what is told for the first time: what is not well already.
void raiseFirstAlerts(Pass& pass, PublishedController const& published, RilexState const& before,
                      RilexState const& now);

// What is different now, of devices that are in both states, if only as another one in the same place; each difference
// is logged. Battery and cache are told even while alerts are disabled.
void raiseAlertsOfChanges(Pass& pass, PublishedController const& published, RilexState const& before,
                          RilexState const& now, Logger const& logger);

} // namespace ZMV
