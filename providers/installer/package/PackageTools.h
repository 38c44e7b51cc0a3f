#pragma once

#include "download.h"
#include "signature.h"
#include "unpack.h"

namespace ZMV {

// What the library ZMVPackageTools can do, for those who load it at run time.
struct PackageTools {
    decltype(ZMV::download)& download;
    decltype(ZMV::isSigned)& isSigned;
    decltype(ZMV::unpackPackage)& unpackPackage;
};

extern "C" PackageTools const packageTools;

} // namespace ZMV
