// Associations. A provider's stand together in one header that reads like a table:
//
//     using ZMV_SystemFan = AssociationOf<"ZMV_SystemFan", Role<"GroupComponent", ComputerSystem>,
//                                                          Role<"PartComponent", ZMV_Fan>>;
//
// An end is an element of the same provider, or a type of OtherProviders.h. The ends may be given in either order.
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

// An object that can say its path: struct ComputerSystem and its like.
template <class Object>
concept OtherProvidersObject = requires(Object const& object)
{
    {
        object.path()
        } -> std::same_as<CmpiCpp::CmpiObjectPath>;
};

class AssociationEnd {
public:
    AssociationEnd(char const* role, CmpiManagedInstance const& member) : _role(role), _member(&member) {}
    template <OtherProvidersObject Object>
    AssociationEnd(char const* role, Object const& object) : _role(role), _makePath([object] { return object.path(); })
    {
    }

    char const* role() const { return _role; }
    CmpiManagedInstance const* member() const { return _member; } // null: another provider's
    CmpiCpp::CmpiObjectPath path() const { return _member ? _member->getPath() : _makePath(); }

private:
    char const* _role;
    CmpiManagedInstance const* _member = nullptr;
    std::function<CmpiCpp::CmpiObjectPath()> _makePath;
};

// Published while all of its ends are.
class Association : public CmpiManagedInstance {
public:
    // The ends, two or more, are keys and properties in this order.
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

// A text as a template argument.
template <size_t Size>
struct Name {
    constexpr Name(char const (&characters)[Size]) { std::copy_n(characters, Size, text); }
    char text[Size];
};

template <Name RoleName, class ObjectClass>
struct Role {
    static constexpr char const* name = RoleName.text;
    using Object = ObjectClass;
};

// An association of two objects.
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

// An association with properties of its own, which describe() adds. They follow from a subject: what is given after the
// ends, or else the second one of these.
template <class Association, class Subject, void (*describe)(CmpiCpp::CmpiInstance&, Subject)>
class AssociationWithProperties : public Association {
public:
    AssociationWithProperties(Publisher const& publisher, auto const& first, auto const& second, Subject subject)
        : Association(publisher, first, second), _subject(subject)
    {
    }
    AssociationWithProperties(Publisher const& publisher, auto const& first, auto const& second)
        : AssociationWithProperties(publisher, first, second, second)
    {
    }

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override { describe(instance, _subject); }

private:
    Subject const _subject;
};

// The firmware of an element, with what "ElementSoftwareStatus" says of it: 2 current, 6 installed, 4 to fall back to.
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

// One that the owner may upgrade.
template <Name ClassName, class First, class Second, int... statuses>
class UpgradableFirmwareIdentityOf : public FirmwareIdentityOf<ClassName, First, Second, statuses...> {
public:
    using UpgradableFirmwareIdentityOf::FirmwareIdentityOf::FirmwareIdentityOf;

protected:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        instance.addProperty("UpgradeCondition", uint16_t{3});
        UpgradableFirmwareIdentityOf::FirmwareIdentityOf::addProperties(instance);
    }
};

} // namespace ZMV
