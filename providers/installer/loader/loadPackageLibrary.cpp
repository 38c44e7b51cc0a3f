#include "loadPackageLibrary.h"

#include <dlfcn.h>

void* loadPackageLibrary(char const* name)
{
    return dlopen(name, RTLD_LAZY);
}
