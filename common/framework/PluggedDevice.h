// Fans and power supplies sit in bays and can be pulled: what their classes have in common.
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

// A device that sits in a bay and can be pulled, as all of its instances see it.
class PluggedDevice {
public:
    // The statuses for which all adapters have the same code. What an absent device reads differs.
    enum Status : int { unknown = 0, ok = 1, degraded = 2, failed = 3 };

    struct Attributes {
        char const* kind; // "Fan"
        int number;
        std::string name;
        std::string purpose; // " provides cooling for Chassis. "
        physloc_t location;
        physloc_t identity; // identifiers are made of it; when it is the null location, they end in the number
        std::optional<int> redundancyGroup;
        std::optional<bool> hotPluggable;
        int absent; // the status of a device that is not there
    };

    // What the live state of an adapter's data object tells of the status.
    struct StatusReading {
        StatusReading(auto const& state) : status(static_cast<int>(state.status)), isConfirmed(state.isConfirmed) {}

        int status;
        bool isConfirmed; // not when the BMC may just be busy
    };

    PluggedDevice(Attributes deviceAttributes, std::function<StatusReading()> readStatus);

    void updateStatus(); // called once in each pass
    int status() const { return _status.current().value_or(unknown); }
    bool hasResponded() const { return _hasResponded; } // or else the BMC may have been busy ever since the start
    // A device that can't be read counts as present.
    bool isPresent() const { return status() != attributes.absent; }

    std::string position() const; // readable
    std::string label() const { return attributes.name + " at " + position(); }
    std::string id(char const* className) const;
    ElementStatus toElementStatus(int status) const;
    std::string description(ElementStatus const& status) const { return label() + attributes.purpose + status.text; }

    Attributes const attributes;

private:
    void storeReading(StatusReading const& reading);

    std::function<StatusReading()> const _readStatus;
    PolledValue<int> _status;
    int _statusInLastPass = unknown; // what it answered then, sure or not
    bool _hasResponded = false;      // from the first answer on that is
};

// The device itself: follows its status and raises the alerts that a change asks for.
class PluggedDeviceElement : public DeviceElement {
public:
    PluggedDeviceElement(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice> device);

    void manageDynamic(Pass& pass) final;
    bool visible() const final { return _device->isPresent(); }

    int getStatus() const { return _device->status(); }
    virtual bool hasFailed() const { return getStatus() == PluggedDevice::failed; }
    // The device was pulled after it had failed, and has not come back since.
    bool wasRemovedAfterFailure() const { return _removedAfterFailure; }
    std::optional<int> redundancyGroup() const { return _device->attributes.redundancyGroup; }

protected:
    // The events that a change raises, and the alert about one.
    virtual std::vector<int> findEvents(Change const& change) const = 0;
    virtual Alert makeAlert(int event) const = 0;
    time_t lastStateChange() const { return _lastStateChange; }

private:
    std::shared_ptr<PluggedDevice> const _device;
    int _lastStatus = PluggedDevice::ok; // what alerts compare with: at the start all is well
    bool _firstPass = true;
    bool _removedAfterFailure = false;
    time_t _lastStateChange = 0;
};

// The device as a part that can be handled.
class PluggedModule : public PhysicalElement {
public:
    PluggedModule(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                  uint16_t packageType);

    bool visible() const final { return _device->isPresent(); }

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

private:
    std::shared_ptr<PluggedDevice const> const _device;
    uint16_t const _packageType;
};

// The device's place in the bay.
class PluggedLocation : public LocationElement {
public:
    // The kind of device as texts name it: "fan".
    PluggedLocation(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                    char const* kind);

    bool visible() const final { return _device->isPresent(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<PluggedDevice const> const _device;
    char const* const _kind;
};

// The bay itself, published whether a device sits in it or not.
class Bay : public PhysicalElement {
public:
    Bay(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
        char const* statusText);

protected:
    virtual std::string label() const { return _device->label(); }

    std::shared_ptr<PluggedDevice const> const _device;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _statusText;
};

// What measures the device, published while the device is there and once it has measured anything. The sensor itself
// is always well.
class PluggedSensor : public DeviceElement {
public:
    struct Measurement {
        int32_t value;
        uint16_t baseUnits;
    };
    using ReadMeasurement = std::function<std::optional<Measurement>()>; // live

    // The name with which texts begin: "Fan speed sensor".
    PluggedSensor(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
                  char const* name, uint16_t sensorType, ReadMeasurement readMeasurement);

    void manageDynamic(Pass&) override { _hasMeasured = _hasMeasured || _readMeasurement(); }
    bool visible() const override { return _device->isPresent() && _hasMeasured; }

protected:
    std::string label() const { return _name + (" for " + _device->label()); }
    virtual std::string description() const { return label(); }

    std::shared_ptr<PluggedDevice const> const _device;
    ReadMeasurement const _readMeasurement;
    bool _hasMeasured;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _name;
    uint16_t const _sensorType;
};

} // namespace ZMV
