#include "FcHbaMRA.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <optional>

using machine::Json;
using machine::Machine;

namespace {

constexpr char section[] = "/fibreChannel";

Json factsOf(std::string const& pciAddress)
{
    return Machine::current().getField(machine::appendToPointer(section, pciAddress));
}

// Nothing after the last adapter; the first one comes after the empty text.
std::optional<std::string> addressAfter(std::string const& previous)
{
    auto const adapters = Machine::current().getField(section);
    auto next = adapters.begin();
    if (!previous.empty() && (next = adapters.find(previous)) != adapters.end())
        ++next;
    return next == adapters.end() ? std::nullopt : std::optional(next.key());
}

} // namespace

uint64_t FcHbaPort::number(char const* name) const
{
    auto const found = _numbers.find(name);
    return found == _numbers.end() ? 0 : found->second;
}

void FcHbaAdapter::describe()
{
    auto const facts = factsOf(_pciAddress);
    for (auto const& [name, fact] : facts.items())
        if (fact.is_string())
            _texts[name] = fact.get<std::string>();
    if (facts.contains("location"))
        machine::writeBytes(_location.bytes, 0, machine::toLocation(facts.at("location")));
    ports.resize(facts.value("ports", Json::array()).size());
    updateAll();
}

int FcHbaAdapter::updateAll()
{
    return machine::simulateOperation("updateAll", _pciAddress, [this] {
        auto const adapter = factsOf(_pciAddress);
        if (adapter.is_null())
            return ENODEV;
        auto const facts = adapter.value("ports", Json::array());
        for (size_t i = 0; i < std::min(ports.size(), facts.size()); ++i)
            for (auto const& [name, fact] : facts[i].items())
                if (name == "wwn")
                    ports[i]._wwn = fact.get<std::string>();
                else
                    ports[i]._numbers[name] = machine::toNumber(fact);
        return 0;
    });
}

std::string FcHbaAdapter::text(char const* name) const
{
    auto const found = _texts.find(name);
    return found == _texts.end() ? "" : found->second;
}

int FcHbaAdapter::getPCIInfo(pcidev_t& address) const
{
    return machine::simulateOperation("getPCIInfo", _pciAddress, [&] {
        auto const place = machine::toPciAddressBytes(_pciAddress);
        auto const devFn = static_cast<uint8_t>(place[1]);
        address = {0, static_cast<uint8_t>(place[0]), devFn >> 3, devFn & 7};
        return 0;
    });
}

FcHbaAdapter* FcHbaMRA::getFirstData(FcHbaAdapterStatusEnum& status)
{
    return getNextData(nullptr, status);
}

FcHbaAdapter* FcHbaMRA::getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status)
{
    std::unique_ptr<FcHbaAdapter> adapter;
    auto result = machine::simulateOperation("FcHbaMRA", "", [&] {
        if (auto const address = addressAfter(previous ? previous->_pciAddress : ""))
            adapter.reset(new FcHbaAdapter(*address));
        return 0;
    });
    if (adapter)
        result = machine::simulateOperation("FcHbaAdapter", adapter->_pciAddress, [&] {
            adapter->describe();
            return 0;
        });
    status = static_cast<FcHbaAdapterStatusEnum>(result);
    return adapter.release();
}
