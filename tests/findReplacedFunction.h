#pragma once

#include <dlfcn.h>

// A test program can replace a function of a library: it defines a function with the same name and the same parameters,
// which the suite then calls instead. findReplacedFunction() returns the library's function, so that the program's
// function can call it:
//
//     int BMC_open(BMC_t* bmc, int reserved, int flags)
//     {
//         ...
//         return findReplacedFunction(BMC_open)(bmc, reserved, flags);
//     }
template <class Function>
Function* findReplacedFunction(Function& programFunction)
{
    Dl_info info = {};
    dladdr(reinterpret_cast<void*>(&programFunction), &info); // finds the name of the function
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, info.dli_sname));
}
