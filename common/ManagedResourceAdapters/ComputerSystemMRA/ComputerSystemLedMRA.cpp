/*
 * Lists the LEDs that the BMC reports and reads their states on request. The adapter opens the BMC
 * and builds the list once, and the iteration methods then copy one record at a time into the
 * caller's data object. A state isn't stored: the getter asks the BMC again on each call. Each
 * record points to the BMC connection held by the adapter, so a data object must not be asked for
 * a state after its adapter is gone.
 */
#include "ComputerSystemLedMRA.h"

#include "BmcSession.h"
#include "MRAProtocol.h"
#include "SensorRecords.h"

#include <new>
#include <optional>

namespace {

using Type = computerSystemLedTypeEnum;
using State = computerSystemLedStateEnum;

// Returns the state byte of an LED, or std::nullopt if the BMC doesn't respond or has no LED with this number.
std::optional<uint8_t> readLedState(BMC_t& bmc, uint8_t number)
{
    uint8_t const request[7] = {0xD8, 0x01, number, 0x01};
    uint8_t response[16] = {};
    // The response counts only if it repeats the requested LED number and its second byte is 0.
    if (ZMV::callBmc(BMC_CmdRsp, &bmc, request, sizeof request, response, sizeof response) != 0 ||
        response[0] != number || response[1] != 0)
        return std::nullopt;
    return response[2];
}

// The same byte means different things for different LEDs: 2 is `blinking` for led1, but `signal2`
// for the others. Values above 3 would be outside both tables.
State toLedState(Type type, uint8_t stateByte)
{
    constexpr State identifying[] = {State::off, State::on, State::blinking, State::blinking};
    constexpr State signalling[] = {State::signal0, State::signal1, State::signal2, State::unknown};
    if (stateByte > 3)
        return State::unknown;
    return (type == Type::led1 ? identifying : signalling)[stateByte];
}

bool isChassisIdentificationSensor(SDR_entry_t const& sensor)
{
    return isSensorRecord(sensor) && sensor.sensorType == 0x18 && sensor.eventReadingType == 0x03 &&
           sensor.entityId == 0x17;
}

class ComputerSystemLedMRAx86 final : public ComputerSystemLedMRA {
public:
    ComputerSystemLedMRAx86() { _openBmcAndListLeds(); }

    int getFirstData(bool forceGet, ComputerSystemMRALedDataObject& led) override
    {
        // Retries if the BMC couldn't be opened before. A failed attempt adds no LEDs, so a retry
        // can't create duplicates.
        if (!_bmc && !_openBmcAndListLeds())
            return MRA_FAILED;
        _cursor = {};
        return getNextData(forceGet, led);
    }
    int getNextData(bool, ComputerSystemMRALedDataObject& led) override
    {
        return _cursor.visitNext(_leds, [&](auto const& record, int32_t position) { led.setLed(record, position); });
    }

private:
    bool _openBmcAndListLeds()
    {
        _bmc = ZMV::openBmc(ZMV::BmcPreload::sensors);
        if (!_bmc)
            return false;
        // An LED that doesn't answer here stays off the list, because the list isn't rebuilt once
        // the BMC is open.
        for (uint8_t number = 1; number <= 3; ++number) {
            if (readLedState(*_bmc, number))
                _leds.push_back({Type{number}, number, _bmc.get()});
        }
        for (size_t i = 0; i < _bmc->sensors.size(); ++i) {
            // Here the second value is an index into `sensors`, not an LED number as above.
            // _read_sensor() uses the type to tell them apart.
            if (isChassisIdentificationSensor(_bmc->sensors[i]))
                _leds.push_back({Type::chassisIdentification, static_cast<int32_t>(i), _bmc.get()});
        }
        return true;
    }

    ZMV::BmcHandle _bmc;
    std::vector<computerSystemLedData> _leds;
    ListCursor _cursor;
};

} // namespace

void ComputerSystemMRALedDataObject::setLed(computerSystemLedData const& led, int32_t position)
{
    _led = led;
    _position = position;
}

int ComputerSystemMRALedDataObject::getComputerSystemLedType(computerSystemLedTypeEnum& out) const
{
    out = _led.type;
    return MRA_VALID;
}

int ComputerSystemMRALedDataObject::getComputerSystemLedState(computerSystemLedStateEnum& out) const
{
    // Overwrites `out` even if the state is unknown; only the return value differs.
    out = _read_sensor();
    return toGetterResult(out != State::unknown);
}

computerSystemLedStateEnum ComputerSystemMRALedDataObject::_read_sensor() const
{
    if (!_led.bmc)
        return State::unknown;
    if (_led.type != Type::chassisIdentification) {
        auto const stateByte = readLedState(*_led.bmc, static_cast<uint8_t>(_led.index));
        return stateByte ? toLedState(_led.type, *stateByte) : State::unknown;
    }
    BMC_reading_t reading = {};
    if (ZMV::callBmc(BMC_sensor_read, _led.bmc, &_led.bmc->sensors[_led.index], &reading) != 0)
        return State::unknown;
    // Bit 0 takes precedence: the masks 1 and 3 give `off`, 2 gives `on`, and 0 gives `unknown`.
    if (reading.maskedStates & 1)
        return State::off;
    return reading.maskedStates & 2 ? State::on : State::unknown;
}

ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger const&)
{
    try {
        // An unreachable BMC doesn't lead to a null pointer here; getFirstData() reports it
        // instead.
        return new ComputerSystemLedMRAx86();
    } catch (std::bad_alloc const&) {
        return nullptr;
    }
}
