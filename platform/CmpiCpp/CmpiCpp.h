// The C++ face of CMPI.
#pragma once

#include "CmpiMBService.h"
#include "CmpiProviders.h"
#include "CmpiResults.h"
#include "CmpiStatus.h"
#include "CmpiValues.h"
