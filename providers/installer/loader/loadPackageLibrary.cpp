#include "loadPackageLibrary.h"

#include <dlfcn.h>

void* loadPackageLibrary(char const* name)
{
    // Volatile, or the compiler might jump to dlopen, which takes the place it returns to for its caller.
    void* volatile library = dlopen(name, RTLD_LAZY);
    return library;
}
