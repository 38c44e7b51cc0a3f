/*
 * Serves Fibre Channel adapter data from the JSON description of the current machine. FcHbaMRA
 * walks the adapters with the PCI address of the previous one as its cursor, so it keeps no
 * position of its own. For each address found it creates an adapter, whose initialize() stores the
 * texts, fixes the number of ports and then calls updateAll() to fill them. The getters read only
 * these stored maps, and a later updateAll() refreshes the ports but not the texts. Status and
 * return codes come from machine::simulateOperation().
 */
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
    // The iterators below point into this local object, so it has to live until the key has been
    // copied into the result.
    auto const adapters = Machine::current().getField(section);
    auto next = adapters.begin();
    // An empty address skips the lookup and leaves the iterator at the first adapter. With the
    // keys A and B, A leads to B, and B leads to the end. An address that is no longer described
    // also gives the end, which stops the enumeration.
    if (!previous.empty() && (next = adapters.find(previous)) != adapters.end())
        ++next;
    return next == adapters.end() ? std::nullopt : std::optional(next.key());
}

} // namespace

uint64_t FcHbaPort::getNumber(char const* name) const
{
    // Uses find() because operator[] would insert missing names and can't be called in a const
    // function.
    auto const found = _numbers.find(name);
    return found == _numbers.end() ? 0 : found->second;
}

std::string FcHbaPort::portWWNtoString()
{
    return _wwn;
}

// The field must be spelled like the key in the port's description, because updateAll() stores
// numbers under those keys. The cast drops high bits that don't fit: a "number" of 65537 would
// become 1 as uint16_t.
#define DEFINE_GETTER(Type, getter, field)                                                                             \
    Type FcHbaPort::getter() const                                                                                     \
    {                                                                                                                  \
        return static_cast<Type>(getNumber(field));                                                                    \
    }
DEFINE_GETTER(uint16_t, getPortNumber, "number")
DEFINE_GETTER(uint32_t, getPortState, "state")
DEFINE_GETTER(uint32_t, getPortType, "type")
DEFINE_GETTER(uint32_t, getPortSpeed, "speed")
DEFINE_GETTER(uint32_t, getPortSupportedSpeed, "supportedSpeed")
DEFINE_GETTER(uint32_t, getPortMaxFrameSize, "maxFrameSize")
DEFINE_GETTER(uint64_t, getTxFrames, "txFrames")
DEFINE_GETTER(uint64_t, getRxFrames, "rxFrames")
DEFINE_GETTER(uint64_t, getTxWords, "txWords")
DEFINE_GETTER(uint64_t, getRxWords, "rxWords")
DEFINE_GETTER(uint64_t, getLIPCount, "lip")
DEFINE_GETTER(uint64_t, getNOSCount, "nos")
DEFINE_GETTER(uint64_t, getErrorFrames, "errorFrames")
DEFINE_GETTER(uint64_t, getDumpedFrames, "dumpedFrames")
DEFINE_GETTER(uint64_t, getLinkFailureCount, "linkFailures")
DEFINE_GETTER(uint64_t, getLossOfSyncCount, "lossOfSync")
DEFINE_GETTER(uint64_t, getLossOfSignalCount, "lossOfSignal")
DEFINE_GETTER(uint64_t, getPrimitiveSeqProtocolErrCount, "protocolErrors")
DEFINE_GETTER(uint64_t, getInvalidTxWordCount, "invalidTxWords")
DEFINE_GETTER(uint64_t, getInvalidCRCCount, "invalidCRCs")
#undef DEFINE_GETTER

FcHbaAdapter::FcHbaAdapter(std::string const& pciAddress) : _pciAddress(pciAddress) {}
FcHbaAdapter::~FcHbaAdapter() = default;

void FcHbaAdapter::initialize()
{
    auto const description = getAdapterDescription(_pciAddress);
    for (auto const& [name, field] : description.items())
        if (field.is_string())
            _texts[name] = field.get<std::string>();
    if (description.contains("location"))
        machine::writeBytes(_location.bytes, 0, machine::toLocation(description.at("location")));
    // Must happen before updateAll(), which fills existing ports but adds none.
    ports.resize(description.value("ports", Json::array()).size());
    updateAll();
}

int FcHbaAdapter::updateAll()
{
    return machine::simulateOperation("updateAll", _pciAddress, [this] {
        auto const adapter = getAdapterDescription(_pciAddress);
        // This check must come first, because value() throws when it is called on a JSON null.
        if (adapter.is_null())
            return ENODEV;
        auto const describedPorts = adapter.value("ports", Json::array());
        // Stays within both lists. With two ports and three described ones, only 0 and 1 are read;
        // with one described, port 1 keeps its earlier data.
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

// The first parameter is the whole declarator with parentheses and const, because
// nodeWWNtoString() isn't a const function.
#define DEFINE_GETTER(getter, field)                                                                                   \
    std::string FcHbaAdapter::getter                                                                                   \
    {                                                                                                                  \
        return getText(field);                                                                                         \
    }
DEFINE_GETTER(nodeWWNtoString(), "nodeWWN")
DEFINE_GETTER(getSerialNumber() const, "serialNumber")
DEFINE_GETTER(getManufacturer() const, "manufacturer")
DEFINE_GETTER(getModel() const, "model")
DEFINE_GETTER(getModelDescription() const, "modelDescription")
DEFINE_GETTER(getName() const, "name")
DEFINE_GETTER(getHardwareVersion() const, "hardwareVersion")
DEFINE_GETTER(getFWVersion() const, "firmwareVersion")
DEFINE_GETTER(getDriverVersion() const, "driverVersion")
DEFINE_GETTER(getOptionROMVersion() const, "optionROMVersion")
#undef DEFINE_GETTER

physloc_t FcHbaAdapter::getPhysloc() const
{
    // Still BMC_physloc_NULL if the description had no "location".
    return _location;
}

int FcHbaAdapter::getPCIInfo(pcidev_t& address) const
{
    return machine::simulateOperation("getPCIInfo", _pciAddress, [&] {
        // Derived from the stored key alone, without another look at the description.
        address = machine::toPciAddress(_pciAddress);
        return 0;
    });
}

FcHbaMRA::FcHbaMRA(Logger& logger) : _logger(logger) {}
FcHbaMRA::~FcHbaMRA() = default;

FcHbaAdapter* FcHbaMRA::getFirstData(FcHbaAdapterStatusEnum& status)
{
    return getNextData(nullptr, status);
}

// Works in two operations: the first finds and creates the adapter, the second fills it. If the
// second fails, the adapter still has its PCI address and can serve as `previous` in the next
// call.
FcHbaAdapter* FcHbaMRA::getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status)
{
    std::unique_ptr<FcHbaAdapter> adapter;
    auto result = machine::simulateOperation("FcHbaMRA", "", [&] {
        // std::make_unique can't be used here, because the constructor is private and only this
        // class is a friend.
        if (auto const address = findNextAddress(previous ? previous->_pciAddress : ""))
            adapter.reset(new FcHbaAdapter(*address));
        return 0;
    });
    // Without an adapter, the result of the search stands: 0 after the last adapter, otherwise the
    // error. With one, the result of reading its data replaces it.
    if (adapter)
        result = machine::simulateOperation("FcHbaAdapter", adapter->_pciAddress, [&] {
            adapter->initialize();
            return 0;
        });
    status = static_cast<FcHbaAdapterStatusEnum>(result);
    return adapter.release();
}
