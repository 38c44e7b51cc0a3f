// Reads the indicator LEDs of the server from the BMC.
#pragma once

#include "Logger.h"
#include "orbmc.h"

#include <cstdint>

// led1 to led3 are LEDs that the BMC controls. led1 helps to find the server in a rack. chassisIdentification is a
// sensor of the BMC that reports the state of such a light.
enum class computerSystemLedTypeEnum : int { led1 = 1, led2 = 2, led3 = 3, chassisIdentification = 4 };

// led1 is on, off or blinking. A chassis identification sensor reports on or off. led2 and led3 show one of three
// signals.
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
    int32_t index = -1;   // number of the LED, or index of the sensor in BMC_t::sensors
    BMC_t* bmc = nullptr; // owned by the adapter
};

class ComputerSystemMRALedDataObject {
public:
    explicit ComputerSystemMRALedDataObject(Logger const&) {} // not used, but all records have this constructor

    int getComputerSystemLedType(computerSystemLedTypeEnum& out) const;
    // Reads the state from the BMC at each call. Don't call this after the adapter that returned the LED has been
    // deleted. Returns 0, or 1 if the state is unknown.
    int getComputerSystemLedState(computerSystemLedStateEnum& out) const;

    // Called by the adapter. `position` is the position of the LED in the adapter's list, starting from 1.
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

    // Copy the first or next LED to `led`, and return 0. Return 2 if there are no more LEDs. getFirstData returns 3 if
    // the BMC can't be opened. The list of LEDs is read only once.
    virtual int getFirstData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
    virtual int getNextData(bool forceGet, ComputerSystemMRALedDataObject& led) = 0;
};

// The caller owns the adapter. Returns null if there is not enough memory.
ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger const& logger);
