/*
 * Describes an adapter as a port controller, using its number, its record and its first port. The
 * hardware version is published as text, and also as a number if parseUint16() accepts it.
 */
#include "ZMV_EthernetPortController.h"

#include <charconv>

namespace ZMV {

namespace {

// Accepts a text only if all of it is a decimal number up to 65535. "12" gives 12; "1.2" stops at
// the dot, "70000" overflows and an empty text has no digits, so these give no value.
std::optional<uint16_t> parseUint16(std::string const& text)
{
    uint16_t number = 0;
    auto const* const end = text.data() + text.size();
    auto const [parsedEnd, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && parsedEnd == end ? std::optional(number) : std::nullopt;
}

} // namespace

void ZMV_EthernetPortController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Adapter = EthernetAdapterDataObject;
    auto const& record = _adapter->record;
    addSameValue(instance, {"Name", "Caption", "Description", "ElementName"},
                 "Ethernet Controller " + std::to_string(_adapter->number));
    // The first port stands for the whole adapter. Without ports, or without a readable link type,
    // the type is unknown.
    auto const linkType =
        record.ports.empty() ? std::nullopt : getValue(record.ports.front(), &EthernetPort::getPortLinkType);
    instance.addProperty("ControllerType", static_cast<uint16_t>(linkType.value_or(EthPortLinkEnum::unknown)));
    if (auto const version = getValue(record, &Adapter::getHardwareVersion)) {
        instance.addProperty("ExtendedControllerVersion", *version);
        addIfKnown(instance, "ControllerVersion", parseUint16(*version));
    }
    auto const status = getValue(record, &Adapter::getAdapterStatus).value_or(operationalStatus::unknown);
    constexpr uint16_t ok = 5;
    addHealthAndOperationalStatus(instance, ok, {{status, "Ethernet Controller Status: OK"}});
}

} // namespace ZMV
