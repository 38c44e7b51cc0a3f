// Associations between CIM objects. Each provider declares its associations in a file "associations.h", which reads
// like a table:
//
//     using ZMV_SystemFan = AssociationOf<"ZMV_SystemFan", Role<"GroupComponent", ComputerSystem>,
//                                                          Role<"PartComponent", ZMV_Fan>>;
//
// The object at each end is published by the same provider, or has one of the types in OtherProviders.h, which stand
// for objects of other providers. A provider creates an association by passing the two objects to publish(), in any
// order:
//
//     publish<ZMV_SystemFan>(ComputerSystem(), fan);
#pragma once

#include "CmpiManagedInstance.h"
#include "OtherProviders.h"
#include "Properties.h"

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <functional>
#include <vector>

namespace ZMV {

// A C++ type for objects that another provider publishes, such as ComputerSystem. Only the path of the object is known,
// not its properties.
template <class Object>
concept ObjectOfOtherProvider = requires(Object const& object)
{
    {
        object.path()
        } -> std::same_as<CmpiCpp::CmpiObjectPath>;
};

// An object at one end of an association.
class AssociationEnd {
public:
    AssociationEnd(char const* role, CmpiManagedInstance const& object) : _role(role), _member(&object) {}
    template <ObjectOfOtherProvider Object>
    AssociationEnd(char const* role, Object const& object) : _role(role), _makePath([object] { return object.path(); })
    {
    }

    // Returns the name of the property by which the association refers to the object, such as "GroupComponent".
    char const* role() const { return _role; }
    // Returns the object, or null if another provider publishes it.
    CmpiManagedInstance const* localObject() const { return _member; }
    CmpiCpp::CmpiObjectPath path() const { return _member ? _member->getPath() : _makePath(); }

private:
    char const* _role;
    CmpiManagedInstance const* _member = nullptr; // null if another provider publishes the object
    std::function<CmpiCpp::CmpiObjectPath()> _makePath;
};

// An association between two or more objects. Clients can only see the association while all its ends are visible.
// Objects of other providers are assumed to be visible.
class Association : public CmpiManagedInstance {
public:
    // The ends become the keys of the association, in the given order.
    Association(Publisher const& publisher, char const* className, std::vector<AssociationEnd> ends)
        : CmpiManagedInstance(publisher, className), _ends(std::move(ends))
    {
    }

    bool visible() const override;

    std::vector<AssociationEnd> const& ends() const { return _ends; }

protected:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const final;
    void addProperties(CmpiCpp::CmpiInstance&) const override {}

private:
    std::vector<AssociationEnd> const _ends;
};

// A string literal that can be used as a template argument.
template <size_t Size>
struct Name {
    constexpr Name(char const (&characters)[Size]) { std::copy_n(characters, Size, text); }
    char text[Size];
};

// Describes one end of an association: the name of the property that refers to the object, and the C++ class of the
// object.
template <Name RoleName, class ObjectClass>
struct Role {
    static constexpr char const* name = RoleName.text;
    using Object = ObjectClass;
};

// An association between two objects. If they have different types, they can be passed to the constructor in any order.
template <Name ClassName, class First, class Second>
class AssociationOf : public Association {
public:
    using FirstObject = typename First::Object;
    using SecondObject = typename Second::Object;

    AssociationOf(Publisher const& publisher, FirstObject const& first, SecondObject const& second)
        : Association(publisher, ClassName.text, {{First::name, first}, {Second::name, second}})
    {
    }
    AssociationOf(Publisher const& publisher, SecondObject const& second,
                  FirstObject const& first) requires(!std::same_as<FirstObject, SecondObject>)
        : AssociationOf(publisher, first, second)
    {
    }
};

// An association that has further properties besides its ends. The function addOwnProperties(instance, source) adds
// these properties, and gets their values from `source`. The source is the last constructor argument, after the two
// ends. If this argument is omitted, the end that is passed last is the source.
template <class Association, class Source, void (*addOwnProperties)(CmpiCpp::CmpiInstance&, Source)>
class AssociationWithProperties : public Association {
public:
    AssociationWithProperties(Publisher const& publisher, auto const& first, auto const& second, Source source)
        : Association(publisher, first, second), _source(source)
    {
    }
    AssociationWithProperties(Publisher const& publisher, auto const& first, auto const& second)
        : AssociationWithProperties(publisher, first, second, second)
    {
    }

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override { addOwnProperties(instance, _source); }

private:
    Source const _source;
};

// An association between a device and its firmware or driver. `statuses` are the values of the property
// "ElementSoftwareStatus": 2 means current, 4 fallback, and 6 installed.
template <Name ClassName, class First, class Second, int... statuses>
class FirmwareIdentityOf : public AssociationOf<ClassName, First, Second> {
public:
    using FirmwareIdentityOf::AssociationOf::AssociationOf;

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        instance.addProperty("ElementSoftwareStatus", makeUint16Array({statuses...}));
    }
};

// An association between a device and firmware that the owner of the server can upgrade.
template <Name ClassName, class First, class Second, int... statuses>
class UpgradableFirmwareIdentityOf : public FirmwareIdentityOf<ClassName, First, Second, statuses...> {
public:
    using UpgradableFirmwareIdentityOf::FirmwareIdentityOf::FirmwareIdentityOf;

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        instance.addProperty("UpgradeCondition", uint16_t{3}); // upgradable by the owner
        UpgradableFirmwareIdentityOf::FirmwareIdentityOf::addProperties(instance);
    }
};

} // namespace ZMV
