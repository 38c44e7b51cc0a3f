#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <string>

namespace ZMV {

// As what an object is published: class, namespace, and a logger under the class's name. Logs the object's beginning
// and end.
class Publication {
public:
    Publication(Logger const& logger, std::string const& nameSpace, std::string const& className);
    Publication(Publication const&) = delete;
    Publication& operator=(Publication const&) = delete;
    ~Publication();

    Logger& logger() { return _logger; }
    std::string const& nameSpace() const { return _nameSpace; }
    std::string const& className() const { return _className; }
    CmpiCpp::CmpiObjectPath path() const; // on this host, without keys

private:
    Logger _logger;
    std::string _nameSpace;
    std::string _className;
};

} // namespace ZMV
