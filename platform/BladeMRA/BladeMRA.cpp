#include "BladeMRA.h"

#include <SimulatedOperation.h>

using machine::Machine;

int BladeMRADataObject::getText(char const* name, std::string& text) const
{
    auto const found = _texts.find(name);
    if (found == _texts.end())
        return 1;
    text = found->second;
    return 0;
}

int BladeMRADataObject::getEnclosureOpStatus(ZMV::operationalStatus& status) const
{
    if (!_status)
        return 1;
    status = *_status;
    return 0;
}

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
