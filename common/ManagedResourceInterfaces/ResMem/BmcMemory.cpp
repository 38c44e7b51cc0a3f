#include "BmcMemory.h"

#include "hostTime.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <utility>

namespace {

constexpr std::chrono::seconds timeout(10); // enough to read the list of all sensors

} // namespace

bool BmcMemory::openIfClosed()
{
    if (_bmc)
        return false;
    auto const* const logger = std::exchange(_hasTriedToOpen, true) ? nullptr : &_logger; // log only the first failure
    auto const open = [logger](auto const&) {
        auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors, logger);
        return bmc ? std::optional(std::move(bmc)) : std::nullopt;
    };
    _bmc = _opener.getResult(timeout, open).value_or(nullptr);
    if (!_bmc)
        return false;
    _errorSensor = findErrorSensor();
    _logger.info("Detected %s Style Memory Error Reporting!", _errorSensor ? "W6" : "W5");
    return true;
}

// Returns the sensor that counts memory errors, or null if the BMC doesn't count them. Only the last memory sensor can
// do this, and only if the manufacturer has added data to the record that describes the sensor.
SDR_entry_t const* BmcMemory::findErrorSensor() const
{
    constexpr uint8_t full = 1, compact = 2, memory = 12;
    SDR_entry_t const* found = nullptr;
    for (auto const& sensor : _bmc->sensors) {
        if ((sensor.recordType == full || sensor.recordType == compact) && sensor.sensorType == memory)
            found = sensor.oem ? &sensor : nullptr;
    }
    return found;
}

std::optional<bool> BmcMemory::checkForNewErrors()
{
    if (!_errorSensor)
        return std::nullopt;
    auto const response = _reader.getFreshResult(timeout, [this](auto const&) {
        BMC_reading_t reading = {};
        bool const isRead = ZMV::callBmc(BMC_sensor_read, _bmc.get(), _errorSensor, &reading) == 0;
        return isRead ? std::vector{reading.raw[0]} : std::vector<uint8_t>();
    });
    if (!response || response->empty())
        return std::nullopt;
    auto const count = response->front();
    if (_errorCount && (count == 0 || count == _errorCount))
        return false;
    _logger.info("Updated m_MemErrorCount from IPMI is %d", count);
    return std::exchange(_errorCount, count) ? std::optional(true) : std::nullopt;
}

std::vector<uint8_t> BmcMemory::readSpd(uint8_t processor, uint8_t socket, uint8_t offset)
{
    if (!_bmc)
        return {};
    auto const readUntilTimeout = [=, this](auto const&) {
        constexpr size_t size = 256;
        // If the BMC is slow, stop early and return the bytes that have been read. The caller then requests the rest.
        auto const end = host::getMonotonicMilliseconds() + timeout / 2;
        std::vector<uint8_t> bytes;
        do {
            auto const position = static_cast<uint8_t>(offset + bytes.size());
            uint8_t const request[] = {0xD8, 0x07, 0x01, processor, socket, position, 8};
            uint8_t response[9] = {};
            if (ZMV::callBmc(BMC_CmdRsp, _bmc.get(), request, sizeof request, response, sizeof response) != 0)
                return std::vector<uint8_t>();
            bytes.insert(bytes.end(), response + 1, std::end(response));
        } while (offset + bytes.size() < size && host::getMonotonicMilliseconds() < end);
        return bytes;
    };
    return _reader.getFreshResult(timeout, readUntilTimeout).value_or(std::vector<uint8_t>());
}
