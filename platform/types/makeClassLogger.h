#pragma once

#include "Logger.h"

#include <string>

// Returns a copy of a logger whose messages also contain the name of a class. The source of these messages is
// "Owner:ClassName".
inline Logger makeClassLogger(Logger logger, std::string const& className)
{
    logger.appendLogSource(":");
    logger.appendLogSource(className);
    return logger;
}
