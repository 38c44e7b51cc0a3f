// Reads the list of the server's firmware images (system firmware, SFW). MRA stands for managed resource adapter.
#pragma once

#include "Logger.h"

#include <optional>
#include <string>

class SFWMRADataObject {
public:
    explicit SFWMRADataObject(Logger& logger);
    SFWMRADataObject(SFWMRADataObject const& other);
    ~SFWMRADataObject();

    // These functions return 0 on success. If the value is unknown, they return 1 and don't change the parameter.
    int getSFWCaption(std::string& caption) const;
    int getSFWElementName(std::string& name) const;
    int getSFWVersion(std::string& version) const;
    int getSFWIdentityInfo(std::string& info) const;
    int getSFWReleaseDate(long& secondsSinceEpoch) const;
    int getSFWActive(bool& active) const; // true if the server uses the image, false if the image is a backup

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

    ~SFWMRA();

    // getFirstData() reads the first image, and getNextData() the next one. They return 0 on success, 2 if there are no
    // more images, and another error code if the image can't be read.
    int getFirstData(SFWMRADataObject* record);
    int getNextData(SFWMRADataObject* record);

private:
    friend SFWMRA* sfwMRAFactory(Logger& logger);
    explicit SFWMRA(Logger& logger);

    Logger _logger;
    size_t _next = 0;
};

// Creates an adapter, which the caller must delete. Returns null on failure.
SFWMRA* sfwMRAFactory(Logger& logger);
