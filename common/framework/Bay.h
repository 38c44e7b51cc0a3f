// Fans and power supplies sit in bays and can be pulled: what their classes have in common.
#pragma once

#include "AlertSender.h"
#include "Element.h"
#include "orbmc.h"

#include <ctime>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

// The statuses for which both adapters have the same code. What an absent device reads differs.
struct BayStatus {
    enum : int { unknown = 0, ok = 1, degraded = 2, failed = 3 };
};

// A bay and the device that belongs there.
struct Bay {
    char const* kind; // "Fan"
    int number;
    std::string deviceName;
    std::string purpose; // " provides cooling for Chassis. "
    physloc_t location;
    physloc_t identity; // the location that identifiers are made of; the null location: they end in the number
    std::optional<int> redundancyGroup;
    std::optional<bool> hotPluggable;
    int absent;                                     // the status of a device that is not there
    std::function<std::optional<int>()> readStatus; // live

    bool isAbsent() const { return readStatus() == absent; }
    std::string position() const; // readable
    std::string label() const { return deviceName + " at " + position(); }
    std::string id(std::string const& className) const;
    StatusPresentation presentation(int status) const;
    std::string description(StatusPresentation const& status) const { return label() + purpose + status.text; }
};

// The order in which most of the instances begin with their keys.
std::vector<char const*> deviceIdFirst();
// "EnabledState", "RequestedState" and "EnabledDefault" of a device that can't be switched.
void addFixedState(CmpiCpp::CmpiInstance& instance);

// The device itself: follows its status and raises the alerts that a change asks for.
class BayDevice : public DeviceElement {
public:
    BayDevice(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay);

    bool manageDynamic(Pass const& pass) final; // hidden while absent

    int getStatus() const { return _status; }
    virtual bool hasFailed() const { return _status == BayStatus::failed; }
    // The device was pulled after it had failed, and has not come back since.
    bool removedAfterFailure() const { return _removedAfterFailure; }
    std::optional<int> redundancyGroup() const { return _bay.redundancyGroup; }

protected:
    virtual void sendAlerts(Change const& change, Pass const& pass) = 0;
    // What the device counts as while its status can't be read at the start.
    virtual int unreadableAtStart() const { return BayStatus::ok; }

    std::string deviceId() override { return _bay.id(className()); }
    void addTimeOfLastStateChange(CmpiCpp::CmpiInstance& instance) const;

    Bay const _bay;

private:
    int _status = BayStatus::ok;
    bool _firstPass = true;
    bool _removedAfterFailure = false;
    time_t _lastStateChange = 0;
};

// The device as a part that can be handled, published while it is there.
class BayModule : public PhysicalElement {
public:
    BayModule(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay);

    bool manageDynamic(Pass const& pass) final;

protected:
    StatusPresentation presentation() const { return _bay.presentation(_status); }
    // "PackageType", and "RemovalConditions": whether the server must be off to pull the device.
    void addPackage(CmpiCpp::CmpiInstance& instance, uint16_t packageType) const;

    Bay const _bay;

private:
    std::string tag() override { return _bay.id(className()); }

    int _status = BayStatus::ok;
};

// The device's place in the bay, published while the device is there.
class BayLocation : public Element {
public:
    enum class Begin { withPosition, withName };

    // The kind of device as texts name it: "fan". The classes differ in the order of their properties.
    BayLocation(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay,
                char const* kind, Begin begin);

    bool manageDynamic(Pass const& pass) final;

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    std::vector<char const*> leadingKeys() override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    Bay const _bay;
    char const* const _kind;
    Begin const _begin;
};

// The bay itself, published whether a device sits in it or not.
class BaySlot : public PhysicalElement {
public:
    BaySlot(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay,
            char const* statusText);

protected:
    virtual std::string label() const { return _bay.label(); }

    Bay const _bay;

private:
    std::string tag() override { return _bay.id(className()); }
    std::vector<char const*> leadingKeys() override { return {"CreationClassName"}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    char const* const _statusText;
};

// What measures the device. The sensor itself is always well.
class BaySensor : public DeviceElement {
public:
    // The name with which texts begin: "Fan speed sensor".
    BaySensor(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay,
              char const* name, uint16_t sensorType);

protected:
    struct Reading {
        int32_t value;
        uint16_t baseUnits;
    };
    virtual std::optional<Reading> read() const = 0; // live
    virtual std::string description() const { return label(); }

    Bay const _bay;

private:
    std::string label() const { return _name + (" for " + _bay.label()); }
    std::string deviceId() override { return _bay.id(className()); }
    std::vector<char const*> leadingKeys() override { return deviceIdFirst(); }
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    char const* const _name;
    uint16_t const _sensorType;
};

} // namespace ZMV
