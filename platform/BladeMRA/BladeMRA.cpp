#include "BladeMRA.h"

#include <SimulatedOperation.h>

using machine::Machine;

BladeMRADataObject::BladeMRADataObject(Logger& logger) : _logger(logger) {}
BladeMRADataObject::BladeMRADataObject(BladeMRADataObject const& other) = default;
BladeMRADataObject::~BladeMRADataObject() = default;

bool BladeMRADataObject::isBlade() const
{
    return _isBlade;
}

int BladeMRADataObject::getText(char const* name, std::string& text) const
{
    auto const found = _texts.find(name);
    if (found == _texts.end())
        return 1;
    text = found->second;
    return 0;
}

#define DEFINE_GETTER(getter, field)                                                                                   \
    int BladeMRADataObject::getter(std::string& text) const                                                            \
    {                                                                                                                  \
        return getText(field, text);                                                                                   \
    }
DEFINE_GETTER(getEnclosureName, "enclosureName")
DEFINE_GETTER(getEnclosureDNS, "enclosureDNS")
DEFINE_GETTER(getEnclosureIP, "enclosureIP")
DEFINE_GETTER(getEnclosureModel, "enclosureModel")
DEFINE_GETTER(getEnclosureSerial, "enclosureSerial")
DEFINE_GETTER(getEnclosureProdID, "enclosureProductId")
DEFINE_GETTER(getEnclosureFWVer, "enclosureFirmware")
DEFINE_GETTER(getBladeBay, "bay")
DEFINE_GETTER(getRackName, "rackName")
DEFINE_GETTER(getRackUUID, "rackUUID")
DEFINE_GETTER(getBladeName, "bladeName")
#undef DEFINE_GETTER

int BladeMRADataObject::getEnclosureOpStatus(ZMV::operationalStatus& status) const
{
    if (!_status)
        return 1;
    status = *_status;
    return 0;
}

BladeMRA::BladeMRA(Logger& logger) : _logger(logger) {}
BladeMRA::~BladeMRA() = default;

int BladeMRA::getFirstData(BladeMRADataObject* record)
{
    return machine::simulateOperation("BladeMRA", "", [&] {
        auto const blade = Machine::current().getField("/blade");
        record->_isBlade = !blade.empty();
        record->_texts.clear();
        record->_status.reset();
        for (auto const& [name, field] : blade.items())
            if (name == "status")
                record->_status = ZMV::opstatusFromUint16(field.get<uint16_t>());
            else
                record->_texts[name] = field.get<std::string>();
        return 0;
    });
}

BladeMRA* BladeMRAFactory(Logger& logger)
{
    return machine::simulateOperation("BladeMRAFactory", "", [] { return 0; }) == 0 ? new BladeMRA(logger) : nullptr;
}
