#pragma once

#include "CmpiManagedInstance.h"
#include "Properties.h"

#include <string>

namespace ZMV {

// What a worker's pass hands to those who follow their hardware.
struct Pass {
    CmpiCpp::CmpiContext const& context;
    bool indicationsEnabled;
};

// A published instance that is no association. A class names its keys and its properties; the rest is here.
class Element : public CmpiManagedInstance {
public:
    using CmpiManagedInstance::CmpiManagedInstance;

    CmpiCpp::CmpiObjectPath getPath() const override;
    CmpiCpp::CmpiInstance getInstance() const override; // begins with the keys

    // Looks at the hardware again and raises the alerts that follow.
    virtual void manageDynamic(Pass const&) {}

protected:
    virtual void addKeys(CmpiCpp::CmpiObjectPath& path) const = 0;
    // What the instance has besides its keys.
    virtual void addProperties(CmpiCpp::CmpiInstance& instance) const = 0;
};

// What is known by one identifier: a collection, a setting, a firmware.
class IdentifiedElement : public Element {
public:
    IdentifiedElement(Publisher const& by, char const* className, std::string instanceId)
        : Element(by, className), _instanceId(std::move(instanceId))
    {
    }

    std::string const& instanceId() const { return _instanceId; }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;

private:
    std::string const _instanceId;
};

// A part that can be touched: a package, a slot.
class PhysicalElement : public Element {
public:
    PhysicalElement(Publisher const& by, char const* className, std::string tag)
        : Element(by, className), _tag(std::move(tag))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& tag() const { return _tag; }

private:
    std::string const _tag;
};

// The system that a device belongs to, as the device's keys name it.
struct SystemName {
    char const* className;
    std::string name;
};

// A device of a system: of the computer system unless a class names another one.
class DeviceElement : public Element {
public:
    DeviceElement(Publisher const& by, char const* className, std::string deviceId)
        : Element(by, className), _deviceId(std::move(deviceId))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    virtual SystemName system() const;
    std::string const& deviceId() const { return _deviceId; }

private:
    std::string const _deviceId;
};

} // namespace ZMV
