#pragma once

// dlopen for the libraries of a package, by their bare names too: of this library alone the run path leads to the
// folder where they stand, so nothing left there can take the place of a library of the installer's own.
extern "C" void* loadPackageLibrary(char const* name);
