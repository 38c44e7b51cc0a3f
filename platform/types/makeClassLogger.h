#pragma once

#include "Logger.h"

#include <string>

// Returns a copy of the logger that appends the name of a class to the source of each message, for example
// "ZMVFan:ZMV_Fan".
inline Logger makeClassLogger(Logger logger, std::string const& className)
{
    logger.appendLogSource(":");
    logger.appendLogSource(className);
    return logger;
}
