#include "BmcMemory.h"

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
    auto opened =
        _opener.run(patience, [complaints](auto const&) { return ZMV::openBmc(ZMV::BmcLists::sensors, complaints); });
    if (!opened || !*opened)
        return false;
    _bmc = std::move(*opened);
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
    auto const answer = _sensor ? ask({}) : std::vector<uint8_t>();
    if (answer.empty())
        return std::nullopt;
    auto const count = answer.front();
    if (_errorCount && (count == 0 || count == _errorCount))
        return false;
    _logger.info("Updated m_MemErrorCount from IPMI is %d", count);
    return std::exchange(_errorCount, count) ? std::optional(true) : std::nullopt;
}

std::vector<uint8_t> BmcMemory::readModule(uint8_t processor, uint8_t number, uint8_t begin)
{
    return _bmc ? ask({processor, number, begin}) : std::vector<uint8_t>();
}

// What comes late answers an earlier request, for which nobody waits any more.
std::vector<uint8_t> BmcMemory::ask(Request const& request)
{
    auto const answer = _asker.run(patience, [this, request](std::stop_token const& stop) {
        return Answer{request, request.processor ? readNow(request, stop) : countErrors()};
    });
    return answer && answer->to == request ? answer->bytes : std::vector<uint8_t>();
}

std::vector<uint8_t> BmcMemory::countErrors() const
{
    BMC_reading_t reading = {};
    bool const isRead = ZMV::askBmc(BMC_sensor_read, _bmc.get(), _sensor, &reading) == 0;
    return isRead ? std::vector{reading.raw[0]} : std::vector<uint8_t>();
}

std::vector<uint8_t> BmcMemory::readNow(Request const& module, std::stop_token const& stop) const
{
    constexpr int size = 256;
    std::vector<uint8_t> bytes;
    for (int place = module.begin; place < size; place += 8) {
        uint8_t const request[] = {0xD8, 0x07, 0x01, module.processor, module.number, static_cast<uint8_t>(place), 8};
        uint8_t response[9] = {};
        if (stop.stop_requested() ||
            ZMV::askBmc(BMC_CmdRsp, _bmc.get(), request, sizeof request, response, sizeof response) != 0)
            return {};
        bytes.insert(bytes.end(), response + 1, std::end(response));
    }
    return bytes;
}
