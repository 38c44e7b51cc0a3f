#pragma once

#include "CmpiManagedInstance.h"
#include "Properties.h"

#include <string>

namespace ZMV {

struct Pass;

// A published instance that is no association.
class Element : public CmpiManagedInstance {
public:
    using CmpiManagedInstance::CmpiManagedInstance;

    // Looks at the hardware again and adds the alerts that follow.
    virtual void manageDynamic(Pass&) {}
};

// What is known by one identifier: a collection, a setting, a firmware.
class IdentifiedElement : public Element {
public:
    IdentifiedElement(Publisher const& publisher, char const* className, std::string instanceId)
        : Element(publisher, className), _instanceId(std::move(instanceId))
    {
    }

    std::string const& instanceId() const { return _instanceId; }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _instanceId; }

private:
    std::string const _instanceId;
};

// What is known by its name: a system.
class NamedElement : public Element {
public:
    NamedElement(Publisher const& publisher, char const* className, std::string name)
        : Element(publisher, className), _name(std::move(name))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _name; }

private:
    std::string const _name;
};

// The place of a part.
class LocationElement : public Element {
public:
    LocationElement(Publisher const& publisher, char const* className, std::string name,
                    std::string physicalPosition = "")
        : Element(publisher, className), _name(std::move(name)), _physicalPosition(std::move(physicalPosition))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _name; }
    virtual std::string physicalPosition() const { return _physicalPosition; } // what can move tells it anew

private:
    std::string const _name;
    std::string const _physicalPosition;
};

// A part that can be touched: a package, a slot.
class PhysicalElement : public Element {
public:
    PhysicalElement(Publisher const& publisher, char const* className, std::string tag)
        : Element(publisher, className), _tag(std::move(tag))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _tag; }
    std::string const& tag() const { return _tag; }

private:
    std::string const _tag;
};

// The system that something belongs to, as the keys of its parts name it.
struct SystemName {
    char const* className;
    std::string name;
};

// A part of a system: of the computer system unless a class names another one.
class SystemPart : public Element {
public:
    SystemPart(Publisher const& publisher, char const* className, char const* idKey, std::string id)
        : Element(publisher, className), _idKey(idKey), _id(std::move(id))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _id; }
    virtual SystemName system() const;
    std::string const& id() const { return _id; }

private:
    char const* const _idKey;
    std::string const _id;
};

class DeviceElement : public SystemPart {
public:
    DeviceElement(Publisher const& publisher, char const* className, std::string deviceId)
        : SystemPart(publisher, className, "DeviceID", std::move(deviceId))
    {
    }

protected:
    std::string const& deviceId() const { return id(); }
};

// An end of the connections of a device.
class EndpointElement : public SystemPart {
public:
    EndpointElement(Publisher const& publisher, char const* className, std::string name)
        : SystemPart(publisher, className, "Name", std::move(name))
    {
    }
};

} // namespace ZMV
