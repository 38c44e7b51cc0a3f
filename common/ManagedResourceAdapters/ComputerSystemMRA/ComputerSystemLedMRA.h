// Reads the indicator LEDs of the server from the BMC.
#pragma once

#include "Logger.h"
#include "orbmc.h"

#include <cstdint>

// led1 to led3 are LEDs that the BMC controls. led1 helps to find the server in a rack. chassisIdentification is not an
// LED, but a sensor of the BMC. It reports whether the identification light of the chassis is on.
enum class computerSystemLedTypeEnum : int { led1 = 1, led2 = 2, led3 = 3, chassisIdentification = 4 };

// The state of led1 is on, off or blinking. The state of a chassis identification sensor is on or off. The state of
// led2 and led3 is one of the values from signal0 to signal2.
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
    int32_t index = -1;   // number of the LED; for chassisIdentification, index in BMC_t::sensors
    BMC_t* bmc = nullptr; // owned by the adapter
};

class ComputerSystemMRALedDataObject {
public:
    explicit ComputerSystemMRALedDataObject(Logger const&) {} // unused, but readAllRecords() passes a logger

    int getComputerSystemLedType(computerSystemLedTypeEnum& out) const;
    // Reads the current state from the BMC. Returns 0, or 1 if the state is unknown. Only call this function while the
    // ComputerSystemLedMRA that has returned this record exists.
    int getComputerSystemLedState(computerSystemLedStateEnum& out) const;

    // Only called by ComputerSystemLedMRA. `position` is the position of the LED in the adapter's list, starting
    // from 1.
    void setLed(computerSystemLedData const& led, int32_t position);
    int32_t getPosition() const { return _position; }

private:
    computerSystemLedStateEnum _read_sensor() const;

    computerSystemLedData _led;
    int32_t _position = 0;
};

class ComputerSystemLedMRA {
public:
    using DataObject = ComputerSystemMRALedDataObject;

    virtual ~ComputerSystemLedMRA() = default;

    // getFirstData() and getNextData() copy the first or next LED to `led` and return 0. If there are no more LEDs,
    // they return 2. getFirstData() returns 3 if the BMC can't be opened. The list of LEDs is read only once.
    virtual int getFirstData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
    virtual int getNextData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
};

// The caller owns the adapter. Returns null if there is not enough memory.
ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger const& logger);
