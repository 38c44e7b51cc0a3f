// The enclosure that a blade server sits in.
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

    // Each answers 0 when the value is available.
    int getEnclosureName(std::string& text) const { return get("enclosureName", text); }
    int getEnclosureDNS(std::string& text) const { return get("enclosureDNS", text); }
    int getEnclosureIP(std::string& text) const { return get("enclosureIP", text); }
    int getEnclosureModel(std::string& text) const { return get("enclosureModel", text); }
    int getEnclosureSerial(std::string& text) const { return get("enclosureSerial", text); }
    int getEnclosureProdID(std::string& text) const { return get("enclosureProductId", text); }
    int getEnclosureFWVer(std::string& text) const { return get("enclosureFirmware", text); }
    int getBladeBay(std::string& text) const { return get("bay", text); }
    int getRackName(std::string& text) const { return get("rackName", text); }
    int getRackUUID(std::string& text) const { return get("rackUUID", text); }
    int getBladeName(std::string& text) const { return get("bladeName", text); }
    int getEnclosureOpStatus(ZMV::operationalStatus& status) const;

private:
    friend class BladeMRA;
    int get(char const* name, std::string& text) const;

    Logger _logger;
    bool _isBlade = false;
    std::map<std::string, std::string, std::less<>> _texts;
    std::optional<ZMV::operationalStatus> _status;
};

class BladeMRA {
public:
    explicit BladeMRA(Logger& logger) : _logger(logger) {}
    int getFirstData(BladeMRADataObject* record); // 0 when filled

private:
    Logger _logger;
};

BladeMRA* BladeMRAFactory(Logger& logger); // the caller's; null when there is no adapter
