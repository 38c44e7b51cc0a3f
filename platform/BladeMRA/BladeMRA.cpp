#include "BladeMRA.h"

#include <SimulatedOperation.h>

using machine::Machine;

int BladeMRADataObject::get(char const* name, std::string& text) const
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
        auto const facts = Machine::current().getField("/blade");
        record->_isBlade = !facts.empty();
        record->_texts.clear();
        record->_status.reset();
        for (auto const& [name, fact] : facts.items())
            if (name == "status")
                record->_status = ZMV::opstatusFromUint16(fact.get<uint16_t>());
            else
                record->_texts[name] = fact.get<std::string>();
        return 0;
    });
}

BladeMRA* BladeMRAFactory(Logger& logger)
{
    return machine::simulateOperation("BladeMRAFactory", "", [] { return 0; }) == 0 ? new BladeMRA(logger) : nullptr;
}
