// When alerts about a controller and what hangs on it are raised: by the difference of two of its states.
#pragma once

#include "Pass.h"
#include "PublishedController.h"

namespace ZMV {

// Of what is told for the first time: what is not well already.
void raiseFirstAlerts(Pass& pass, PublishedController const& published, RilexState const& before,
                      RilexState const& now);

// Compares each device with itself before, or with the one whose place it has taken; one that is new may be broken
// already. Logs every difference. The alerts of battery and cache go out even while alerts are disabled.
void raiseAlertsOfChanges(Pass& pass, PublishedController const& published, RilexState const& before,
                          RilexState const& now, Logger const& logger);

} // namespace ZMV
