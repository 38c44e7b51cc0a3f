#include "PackageTools.h"

ZMV::PackageTools const ZMV::packageTools = {download, hasValidSignature, unpackPackage};
