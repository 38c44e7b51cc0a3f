// Includes the complete C++ interface to CMPI, through which the providers communicate with the object manager.
#pragma once

#include "CmpiMBService.h"
#include "CmpiProviders.h"
#include "CmpiResults.h"
#include "CmpiStatus.h"
#include "CmpiValues.h"
