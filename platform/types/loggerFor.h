#pragma once

#include "Logger.h"

#include <string>

// The logger of an object's owner as the object keeps it: with the name of its class behind the others.
inline Logger loggerFor(Logger logger, std::string const& className)
{
    logger.appendLogSource(":");
    logger.appendLogSource(className);
    return logger;
}
