#pragma once

#include "Logger.h"

#include <string>

// Returns a copy of the logger that adds the name of a class to the source of each message: "Owner:ClassName".
inline Logger makeClassLogger(Logger logger, std::string const& className)
{
    logger.appendLogSource(":");
    logger.appendLogSource(className);
    return logger;
}
