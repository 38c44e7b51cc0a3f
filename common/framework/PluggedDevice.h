// The base classes of fans and power supplies. These devices are in bays, and can be removed and replaced.
#pragma once

#include "Element.h"
#include "Pass.h"
#include "PolledValue.h"
#include "orbmc.h"

#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace ZMV {

// A fan or a power supply. Several CIM instances describe the same device and share this object. It contains the status
// and the attributes of the device.
class PluggedDevice {
public:
    // The status codes that fans and power supplies have in common. The code for a missing device depends on the kind
    // of device (see Attributes::absentStatus).
    enum Status : int { unknown = 0, ok = 1, degraded = 2, failed = 3 };

    struct Attributes {
        char const* kind; // for example "Fan"
        int number;
        std::string name;
        std::string purpose; // the middle part of descriptions, for example " provides cooling for Chassis. "
        physloc_t location;
        // The location from which makeId() makes the ID of the device. If this location contains no numbers, or if
        // its type or kind is unknown, makeId() uses `number` instead.
        physloc_t identity;
        std::optional<int> redundancyGroup;
        std::optional<bool> hotPluggable;
        int absentStatus; // the status code of a missing device
    };

    // The result of an attempt to read the status from the hardware.
    struct StatusReading {
        StatusReading(auto const& state) : status(static_cast<int>(state.status)), isConfirmed(state.isConfirmed) {}

        int status;
        bool isConfirmed; // false if the status may be wrong because of a busy BMC
    };

    PluggedDevice(Attributes deviceAttributes, std::function<StatusReading()> readStatus);

    // Reads the status from the hardware. Must be called exactly once in each pass, because it compares the status with
    // the one that the last pass has read.
    void updateStatus();
    int getStatus() const { return _status.current().value_or(unknown); }
    // Returns whether a status of this device has been confirmed at least once since the provider started. The removal
    // or insertion of a device is also confirmed if two passes in a row have read the same status. Before the first
    // confirmation, a device that seems to be missing may be present, because the BMC may have been too busy to report
    // it.
    bool wasStatusEverConfirmed() const { return _wasStatusEverConfirmed; }
    // Returns true unless the device is known to be missing.
    bool isPresent() const { return getStatus() != attributes.absentStatus; }

    std::string getPosition() const; // the location as readable text
    std::string getLabel() const { return attributes.name + " at " + getPosition(); }
    // Returns the ID that the device has as an instance of this CIM class, such as "VRT:ZMV_Fan:1".
    std::string makeId(char const* className) const;
    // Converts a status code of the device to the CIM status and the text that describes it.
    ElementStatus toElementStatus(int status) const;
    std::string getDescription(ElementStatus const& status) const
    {
        return getLabel() + attributes.purpose + status.text;
    }

    Attributes const attributes;

private:
    void storeReading(StatusReading const& reading);

    std::function<StatusReading()> const _readStatus;
    PolledValue<int> _status;
    int _statusInLastPass = unknown; // the status that the last pass has read, even if it was not confirmed
    bool _wasStatusEverConfirmed = false;
};

// The CIM instance that represents the device itself, such as ZMV_Fan. Each pass updates the status of the device, and
// raises alerts if the status has changed.
class PluggedDeviceElement : public DeviceElement {
public:
    PluggedDeviceElement(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice> device);

    void manageDynamic(Pass& pass) final;
    bool visible() const final { return _device->isPresent(); }

    int getStatus() const { return _device->getStatus(); }
    virtual bool hasFailed() const { return getStatus() == PluggedDevice::failed; }
    // Returns true if a failed device has been removed and its bay is still empty.
    bool wasRemovedAfterFailure() const { return _removedAfterFailure; }
    std::optional<int> getRedundancyGroup() const { return _device->attributes.redundancyGroup; }

protected:
    // Returns the IDs of the events that must be reported after a change of the status. manageDynamic() calls
    // makeAlert() with each ID.
    virtual std::vector<int> findEvents(Change const& change) const = 0;
    virtual Alert makeAlert(int event) const = 0;
    time_t getLastStateChange() const { return _lastStateChange; } // 0 if the status hasn't changed yet

private:
    std::shared_ptr<PluggedDevice> const _device;
    // The last known status. A pass raises alerts if the new status differs from it. Initially OK, so that the first
    // pass raises an alert if the device has already failed.
    int _lastStatus = PluggedDevice::ok;
    bool _firstPass = true; // true until a pass has read a known status
    bool _removedAfterFailure = false;
    time_t _lastStateChange = 0;
};

// The CIM instance that represents a fan or a power supply as a physical part.
class PluggedModule : public PhysicalElement {
public:
    PluggedModule(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                  uint16_t packageType); // the CIM code of the package type

    bool visible() const final { return _device->isPresent(); }

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

private:
    std::shared_ptr<PluggedDevice const> const _device;
    uint16_t const _packageType;
};

// The CIM instance that describes the location of a fan or a power supply.
class PluggedLocation : public LocationElement {
public:
    // `kind` is the kind of device as it is written within a sentence, for example "fan".
    PluggedLocation(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                    char const* kind);

    bool visible() const final { return _device->isPresent(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<PluggedDevice const> const _device;
    char const* const _kind;
};

// The CIM instance that represents the bay of a fan or a power supply. Clients can also see the bay while it is empty.
class Bay : public PhysicalElement {
public:
    Bay(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
        char const* statusText);

protected:
    virtual std::string getLabel() const { return _device->getLabel(); }

    std::shared_ptr<PluggedDevice const> const _device;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _statusText;
};

// A sensor of a fan or a power supply, for example for the speed of a fan. Unless a derived class overrides visible(),
// clients can only see the sensor while the device is present, and only after the first successful measurement. The
// published status of the sensor is always OK.
class PluggedSensor : public DeviceElement {
public:
    struct Measurement {
        int32_t value;
        uint16_t baseUnits; // the CIM code of the unit
    };
    using ReadMeasurement = std::function<std::optional<Measurement>()>; // reads the current value from the hardware

    // `name` describes the kind of sensor, for example "Fan speed sensor".
    PluggedSensor(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                  char const* name, uint16_t sensorType, ReadMeasurement readMeasurement);

    void manageDynamic(Pass&) override { _hasMeasured = _hasMeasured || _readMeasurement(); }
    bool visible() const override { return _device->isPresent() && _hasMeasured; }

protected:
    std::string getLabel() const { return _name + (" for " + _device->getLabel()); }
    virtual std::string getDescription() const { return getLabel(); }

    std::shared_ptr<PluggedDevice const> const _device;
    ReadMeasurement const _readMeasurement;
    bool _hasMeasured;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _name;
    uint16_t const _sensorType;
};

} // namespace ZMV
