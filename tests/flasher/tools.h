#pragma once

// Returns its argument. This function is in a library of the package. The flash plug-in calls it to check that the
// library is found.
int returnThroughLibrary(int result);
