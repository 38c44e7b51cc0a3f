#pragma once

#include "CmpiManagedInstance.h"
#include "Properties.h"

#include <string>

namespace ZMV {

struct Pass;

// Base class of all published instances except associations.
class Element : public CmpiManagedInstance {
public:
    using CmpiManagedInstance::CmpiManagedInstance;

    // Reads the current state of the hardware, and raises alerts if the state has changed. Provider::updateElements()
    // calls this function for each element.
    virtual void manageDynamic(Pass&) {}
};

// An element whose only key is "InstanceID", such as a collection, a setting or a firmware image.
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

// An element with the keys "CreationClassName" and "Name", such as a computer system.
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

// The location of a part. Its keys are "Name" and "PhysicalPosition".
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
    // Returns the value of the key "PhysicalPosition". Override this function if the part can move to another position.
    virtual std::string getPhysicalPosition() const { return _physicalPosition; }

private:
    std::string const _name;
    std::string const _physicalPosition;
};

// A physical part, such as a package or a slot. Its keys are "CreationClassName" and "Tag".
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

// Identifies the system that an element belongs to.
struct SystemName {
    char const* className; // the key "SystemCreationClassName" of the element
    std::string name;      // the key "SystemName" of the element
};

// An element that belongs to a system. Its keys are "CreationClassName", the two keys that identify the system, and an
// ID. The constructor argument idKey is the name of the key for the ID.
class SystemPart : public Element {
public:
    SystemPart(Publisher const& publisher, char const* className, char const* idKey, std::string id)
        : Element(publisher, className), _idKey(idKey), _id(std::move(id))
    {
    }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    std::string const& getDistinguishingKey() const final { return _id; }
    // Returns the system that the element belongs to. This is the server, unless a derived class returns another
    // system.
    virtual SystemName getSystemName() const;
    std::string const& id() const { return _id; }

private:
    char const* const _idKey;
    std::string const _id;
};

// A logical device, such as a fan. Its ID is published as the key "DeviceID".
class DeviceElement : public SystemPart {
public:
    DeviceElement(Publisher const& publisher, char const* className, std::string deviceId)
        : SystemPart(publisher, className, "DeviceID", std::move(deviceId))
    {
    }

protected:
    std::string const& deviceId() const { return id(); }
};

// An endpoint of a connection, such as an IP address. Its ID is published as the key "Name".
class EndpointElement : public SystemPart {
public:
    EndpointElement(Publisher const& publisher, char const* className, std::string name)
        : SystemPart(publisher, className, "Name", std::move(name))
    {
    }
};

} // namespace ZMV
