// Reads the data of a blade server and of the enclosure that contains it. MRA stands for managed resource adapter.
#pragma once

#include "Logger.h"
#include "operationalStatus.h"

#include <map>
#include <optional>
#include <string>

class BladeMRADataObject {
public:
    explicit BladeMRADataObject(Logger& logger);
    BladeMRADataObject(BladeMRADataObject const& other);
    ~BladeMRADataObject();

    bool isBlade() const;

    // These functions return 0 on success. If the value is unknown, they return 1 and don't change the parameter.
    int getEnclosureName(std::string& text) const;
    int getEnclosureDNS(std::string& text) const;
    int getEnclosureIP(std::string& text) const;
    int getEnclosureModel(std::string& text) const;
    int getEnclosureSerial(std::string& text) const;
    int getEnclosureProdID(std::string& text) const;
    int getEnclosureFWVer(std::string& text) const;
    int getBladeBay(std::string& text) const;
    int getRackName(std::string& text) const;
    int getRackUUID(std::string& text) const;
    int getBladeName(std::string& text) const;
    int getEnclosureOpStatus(ZMV::operationalStatus& status) const;

private:
    friend class BladeMRA;
    int getText(char const* name, std::string& text) const;

    Logger _logger;
    bool _isBlade = false;
    std::map<std::string, std::string, std::less<>> _texts;
    std::optional<ZMV::operationalStatus> _status;
};

class BladeMRA {
public:
    ~BladeMRA();
    // Reads the data of this server. Returns 0 on success, even if the server isn't a blade. In this case,
    // record->isBlade() returns false.
    int getFirstData(BladeMRADataObject* record);

private:
    friend BladeMRA* BladeMRAFactory(Logger& logger);
    explicit BladeMRA(Logger& logger);

    Logger _logger;
};

// Creates an adapter, which the caller must delete. Returns null on failure.
BladeMRA* BladeMRAFactory(Logger& logger);
