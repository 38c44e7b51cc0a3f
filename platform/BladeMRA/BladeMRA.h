// Reads the data of a blade server and of the enclosure that contains it. MRA stands for managed resource adapter.
#pragma once

#include "Logger.h"
#include "operationalStatus.h"

#include <map>
#include <optional>
#include <string>

class BladeMRADataObject {
public:
    explicit BladeMRADataObject(Logger& logger) : _logger(logger) {}

    bool isBlade() const { return _isBlade; }

    // These functions return 0 on success. If the value is unknown, they return 1 and don't change the parameter.
    int getEnclosureName(std::string& text) const { return getText("enclosureName", text); }
    int getEnclosureDNS(std::string& text) const { return getText("enclosureDNS", text); }
    int getEnclosureIP(std::string& text) const { return getText("enclosureIP", text); }
    int getEnclosureModel(std::string& text) const { return getText("enclosureModel", text); }
    int getEnclosureSerial(std::string& text) const { return getText("enclosureSerial", text); }
    int getEnclosureProdID(std::string& text) const { return getText("enclosureProductId", text); }
    int getEnclosureFWVer(std::string& text) const { return getText("enclosureFirmware", text); }
    int getBladeBay(std::string& text) const { return getText("bay", text); }
    int getRackName(std::string& text) const { return getText("rackName", text); }
    int getRackUUID(std::string& text) const { return getText("rackUUID", text); }
    int getBladeName(std::string& text) const { return getText("bladeName", text); }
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
    explicit BladeMRA(Logger& logger) : _logger(logger) {}
    // Reads the data of this server. Returns 0 on success, even if the server isn't a blade. In this case,
    // record->isBlade() returns false.
    int getFirstData(BladeMRADataObject* record);

private:
    Logger _logger;
};

// Creates an adapter, which the caller must delete. Returns null on failure.
BladeMRA* BladeMRAFactory(Logger& logger);
