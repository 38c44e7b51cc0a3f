// The server's indicator LEDs, as the BMC knows them.
#pragma once

#include "Logger.h"
#include "orbmc.h"

#include <cstdint>

// The LEDs that the BMC answers for by number, of which the first identifies the server, and its identification
// sensors.
enum class computerSystemLedTypeEnum : int { led1 = 1, led2 = 2, led3 = 3, chassisIdentification = 4 };

// An identifying LED is on, off or blinking; the others tell one of three signals.
enum class computerSystemLedStateEnum : int {
    unknown = 0,
    on = 1,
    off = 2,
    blinking = 3,
    signal0 = 4,
    signal1 = 5,
    signal2 = 6
};

struct computerSystemLedData {
    computerSystemLedTypeEnum type = {};
    int32_t index = -1;   // the LED's number, or the sensor's place among the sensor data records
    BMC_t* bmc = nullptr; // the adapter's handle
};

class ComputerSystemMRALedDataObject {
public:
    explicit ComputerSystemMRALedDataObject(Logger const&) {} // as the records of all adapters

    int getComputerSystemLedType(computerSystemLedTypeEnum& out) const;
    // Asks the BMC at every call, through the adapter that delivered the LED: only while that adapter exists. 1 when
    // the state is unknown.
    int getComputerSystemLedState(computerSystemLedStateEnum& out) const;

    // What the adapter delivers: an LED and its place in the adapter's list, counted from 1.
    void setLed(computerSystemLedData const& led, int32_t position);
    int32_t position() const { return _position; }

private:
    computerSystemLedStateEnum _read_sensor() const;

    computerSystemLedData _led;
    int32_t _position = 0;
};

class ComputerSystemLedMRA {
public:
    using DataObject = ComputerSystemMRALedDataObject;

    virtual ~ComputerSystemLedMRA() = default;

    // 0 with the first or next LED of the list that was made when the BMC could be opened, 2 when there is none, 3 when
    // the BMC still can't be opened.
    virtual int getFirstData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
    virtual int getNextData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
};

// The caller owns the adapter; null when memory runs out.
ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger const& logger);
