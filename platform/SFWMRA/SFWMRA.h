// The firmware images of the server.
#pragma once

#include "Logger.h"

#include <optional>
#include <string>

class SFWMRADataObject {
public:
    explicit SFWMRADataObject(Logger const& logger) : _logger(logger) {}

    // Each answers 0 when the value is available.
    int getSFWCaption(std::string& caption) const;
    int getSFWElementName(std::string& name) const;
    int getSFWVersion(std::string& version) const;
    int getSFWIdentityInfo(std::string& info) const;
    int getSFWReleaseDate(long& secondsSinceEpoch) const;
    int getSFWActive(bool& active) const;

private:
    friend class SFWMRA;

    Logger _logger;
    std::optional<std::string> _caption, _elementName, _version, _identityInfo;
    std::optional<long> _releaseDate;
    std::optional<bool> _active;
};

class SFWMRA {
public:
    using DataObject = SFWMRADataObject;

    explicit SFWMRA(Logger const& logger) : _logger(logger) {}

    // 0 when a record was copied out, 2 when there is no further one, anything else when it can't be read.
    int getFirstData(SFWMRADataObject* record);
    int getNextData(SFWMRADataObject* record);

private:
    Logger _logger;
    size_t _next = 0;
};

SFWMRA* sfwMRAFactory(Logger const& logger); // the caller's; null when there is no inventory
