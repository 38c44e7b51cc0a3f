#pragma once

#include "download.h"
#include "signature.h"
#include "unpack.h"

namespace ZMV {

// The functions of the library ZMVPackageTools. The provider loads the library at run time, looks up the variable
// "packageTools" and calls the functions through it.
struct PackageTools {
    decltype(ZMV::download)& download;
    decltype(ZMV::hasValidSignature)& hasValidSignature;
    decltype(ZMV::unpackPackage)& unpackPackage;
};

extern "C" PackageTools const packageTools;

} // namespace ZMV
