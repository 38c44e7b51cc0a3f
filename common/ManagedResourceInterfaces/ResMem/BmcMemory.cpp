#include "BmcMemory.h"

#include <algorithm>
#include <utility>

bool BmcMemory::open()
{
    if (_bmc)
        return false;
    _bmc = ZMV::openBmc(ZMV::BmcLists::sensors, std::exchange(_hasTried, true) ? nullptr : &_logger);
    if (!_bmc)
        return false;
    _sensor = findSensor();
    _logger.info("Detected %s Style Memory Error Reporting!", _sensor ? "W6" : "W5");
    return true;
}

// Only a sensor with the maker's extension counts the errors. Of several sensors the last one decides.
SDR_entry_t const* BmcMemory::findSensor() const
{
    constexpr uint8_t full = 1, compact = 2, memory = 12;
    SDR_entry_t const* found = nullptr;
    for (auto const& sensor : _bmc->sensors) {
        if ((sensor.recordType == full || sensor.recordType == compact) && sensor.sensorType == memory)
            found = sensor.oem ? &sensor : nullptr;
    }
    return found;
}

std::optional<bool> BmcMemory::hasCountedErrors()
{
    BMC_reading_t reading = {};
    if (!_sensor || ZMV::askBmc(BMC_sensor_read, _bmc.get(), _sensor, &reading) != 0)
        return std::nullopt;
    auto const count = reading.raw[0];
    if (_errorCount && (count == 0 || count == _errorCount))
        return false;
    _logger.info("Updated m_MemErrorCount from IPMI is %d", count);
    return std::exchange(_errorCount, count) ? std::optional(true) : std::nullopt;
}

std::optional<std::array<uint8_t, 8>> BmcMemory::readModule(uint8_t processor, uint8_t number, uint8_t offset) const
{
    uint8_t const request[] = {0xD8, 0x07, 0x01, processor, number, offset, 8};
    std::array<uint8_t, 9> response = {};
    if (!_bmc || ZMV::askBmc(BMC_CmdRsp, _bmc.get(), request, sizeof request, response.data(), response.size()) != 0)
        return std::nullopt;
    std::array<uint8_t, 8> bytes;
    std::copy(response.begin() + 1, response.end(), bytes.begin());
    return bytes;
}
