#include "BmcMemory.h"

#include "hostTime.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <utility>

namespace {

constexpr std::chrono::seconds patience(10); // longer than the list of all sensors takes

} // namespace

bool BmcMemory::open()
{
    if (_bmc)
        return false;
    auto const* const complaints = std::exchange(_hasTried, true) ? nullptr : &_logger;
    auto const open = [complaints](auto const&) {
        auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors, complaints);
        return bmc ? std::optional(std::move(bmc)) : std::nullopt;
    };
    _bmc = _opener.getResult(patience, open).value_or(nullptr);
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
    if (!_sensor)
        return std::nullopt;
    auto const answer = _asker.getFreshResult(patience, [this](auto const&) {
        BMC_reading_t reading = {};
        bool const isRead = ZMV::callBmc(BMC_sensor_read, _bmc.get(), _sensor, &reading) == 0;
        return isRead ? std::vector{reading.raw[0]} : std::vector<uint8_t>();
    });
    if (!answer || answer->empty())
        return std::nullopt;
    auto const count = answer->front();
    if (_errorCount && (count == 0 || count == _errorCount))
        return false;
    _logger.info("Updated m_MemErrorCount from IPMI is %d", count);
    return std::exchange(_errorCount, count) ? std::optional(true) : std::nullopt;
}

std::vector<uint8_t> BmcMemory::readModule(uint8_t processor, uint8_t number, uint8_t begin)
{
    if (!_bmc)
        return {};
    auto const read = [=, this](auto const&) {
        constexpr size_t size = 256;
        auto const enough =
            host::getMonotonicMilliseconds() + patience / 2; // a slow BMC tells the rest when it is asked again
        std::vector<uint8_t> bytes;
        do {
            auto const place = static_cast<uint8_t>(begin + bytes.size());
            uint8_t const request[] = {0xD8, 0x07, 0x01, processor, number, place, 8};
            uint8_t response[9] = {};
            if (ZMV::callBmc(BMC_CmdRsp, _bmc.get(), request, sizeof request, response, sizeof response) != 0)
                return std::vector<uint8_t>();
            bytes.insert(bytes.end(), response + 1, std::end(response));
        } while (begin + bytes.size() < size && host::getMonotonicMilliseconds() < enough);
        return bytes;
    };
    return _asker.getFreshResult(patience, read).value_or(std::vector<uint8_t>());
}
