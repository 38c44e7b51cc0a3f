// Sends commands to the devices behind a SAS adapter, and records whether values could be read.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

#include <array>
#include <optional>

// A connection to a device behind an adapter. The functions return std::nullopt if the command fails.
class DeviceConnection {
public:
    using Command = std::span<uint8_t const>;
    using Response = std::array<uint8_t, 0x1000>; // long enough for the responses to all commands of this library

    // SCSI commands that several kinds of devices support.
    static constexpr uint8_t inquiry[] = {0x12, 0, 0, 0, 96, 0};
    static constexpr uint8_t serialNumberPage[] = {0x12, 1, 0x80, 0, 255, 0};

    DeviceConnection(SasHbaRecord const& hba, host::SasDevice const& device)
        : _controller(hba.controllerIndex), _address(device.address)
    {
    }

    std::optional<Response> sendScsi(Command command) const { return sendVia(host::sendScsi, command); }
    // Sends a request to the SAS expander of an enclosure. Other devices don't support SMP.
    std::optional<Response> sendSmp(Command request) const { return sendVia(host::sendSmp, request); }

private:
    std::optional<Response> sendVia(auto const& transport, Command command) const
    {
        Response response = {};
        return transport(_controller, _address, command, response) == 0 ? std::optional(response) : std::nullopt;
    }

    uint32_t _controller;
    host::SasAddress _address;
};

// Updates `target` after an attempt to read its value from the hardware. `value` is std::nullopt if the attempt has
// failed. If this is the first failure in a row, also adds `description` to hba.newFailures.
template <class Value>
void storeReadResult(SasHbaRecord& hba, PolledValue<Value>& target, std::optional<Value> value,
                     std::string const& description)
{
    // In the provider's first pass, each adapter is updated twice in a row. A short interruption could affect both
    // updates, and would count as two failures. Therefore, failures in the first update are ignored.
    if (!value && hba.isNew)
        return;
    if (target.update(std::move(value)))
        hba.newFailures.insert(description);
}
