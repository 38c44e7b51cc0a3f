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

Json getAdapterDescription(std::string const& pciAddress)
{
    return Machine::current().getField(machine::appendToPointer(section, pciAddress));
}

// Returns the PCI address of the next adapter in the server's description, or std::nullopt after the last adapter. If
// the previous address is empty, returns the address of the first adapter.
std::optional<std::string> findNextAddress(std::string const& previous)
{
    auto const adapters = Machine::current().getField(section);
    auto next = adapters.begin();
    if (!previous.empty() && (next = adapters.find(previous)) != adapters.end())
        ++next;
    return next == adapters.end() ? std::nullopt : std::optional(next.key());
}

} // namespace

uint64_t FcHbaPort::getNumber(char const* name) const
{
    auto const found = _numbers.find(name);
    return found == _numbers.end() ? 0 : found->second;
}

void FcHbaAdapter::initialize()
{
    auto const description = getAdapterDescription(_pciAddress);
    for (auto const& [name, field] : description.items())
        if (field.is_string())
            _texts[name] = field.get<std::string>();
    if (description.contains("location"))
        machine::writeBytes(_location.bytes, 0, machine::toLocation(description.at("location")));
    ports.resize(description.value("ports", Json::array()).size());
    updateAll();
}

int FcHbaAdapter::updateAll()
{
    return machine::simulateOperation("updateAll", _pciAddress, [this] {
        auto const adapter = getAdapterDescription(_pciAddress);
        if (adapter.is_null())
            return ENODEV;
        auto const describedPorts = adapter.value("ports", Json::array());
        for (size_t i = 0; i < std::min(ports.size(), describedPorts.size()); ++i)
            for (auto const& [name, field] : describedPorts[i].items())
                if (name == "wwn")
                    ports[i]._wwn = field.get<std::string>();
                else
                    ports[i]._numbers[name] = machine::toNumber(field);
        return 0;
    });
}

std::string FcHbaAdapter::getText(char const* name) const
{
    auto const found = _texts.find(name);
    return found == _texts.end() ? "" : found->second;
}

int FcHbaAdapter::getPCIInfo(pcidev_t& address) const
{
    return machine::simulateOperation("getPCIInfo", _pciAddress, [&] {
        auto const busAndDevFn = machine::toPciAddressBytes(_pciAddress);
        auto const devFn = static_cast<uint8_t>(busAndDevFn[1]);
        address = {0, static_cast<uint8_t>(busAndDevFn[0]), devFn >> 3, devFn & 7};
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
        if (auto const address = findNextAddress(previous ? previous->_pciAddress : ""))
            adapter.reset(new FcHbaAdapter(*address));
        return 0;
    });
    if (adapter)
        result = machine::simulateOperation("FcHbaAdapter", adapter->_pciAddress, [&] {
            adapter->initialize();
            return 0;
        });
    status = static_cast<FcHbaAdapterStatusEnum>(result);
    return adapter.release();
}
