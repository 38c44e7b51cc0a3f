#pragma once

#include "CmpiManagedInstance.h"
#include "Properties.h"
#include "Publication.h"

#include <string>
#include <vector>

namespace ZMV {

// What a worker's pass hands to those who follow their hardware.
struct Pass {
    CmpiCpp::CmpiContext const& context;
    bool indicationsEnabled;
};

// A published instance that is no association. A class names its keys and its properties; the rest is here.
class Element : public CmpiManagedInstance {
public:
    Element(Logger const& logger, std::string const& nameSpace, std::string const& className)
        : _self(logger, nameSpace, className)
    {
    }

    CmpiCpp::CmpiObjectPath getPath() override;
    CmpiCpp::CmpiInstance getInstance() override;
    CmpiCpp::CmpiName getClassName() override { return _self.className(); }

    // Reads the hardware again, raises the alerts that follow, and says whether the instance shall be visible now.
    virtual bool manageDynamic(Pass const& pass);

protected:
    // The keys, in their order.
    virtual void addKeys(CmpiCpp::CmpiObjectPath& path) = 0;
    // The properties that follow the keys with which every instance begins.
    virtual void addProperties(CmpiCpp::CmpiInstance& instance) = 0;
    // The keys with which the instance begins: all of them, unless a class has them in another order or adds some of
    // them itself.
    virtual std::vector<char const*> leadingKeys() { return {allKeys}; }
    static constexpr char const* allKeys = nullptr;

    Logger& logger() { return _self.logger(); }
    std::string const& nameSpace() const { return _self.nameSpace(); }
    std::string const& className() const { return _self.className(); }

private:
    Publication _self;
};

// A part that can be touched: a package, a slot.
class PhysicalElement : public Element {
public:
    using Element::Element;

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) final;
    virtual std::string tag() = 0;
};

// A device of the computer system.
class DeviceElement : public Element {
public:
    using Element::Element;

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) final;
    virtual std::string deviceId() = 0;
};

} // namespace ZMV
