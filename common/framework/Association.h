// Associations of two objects. A provider's stand together in one header that reads like a table:
//
//     using ZMV_SystemFan = AssociationOf<"ZMV_SystemFan", "GroupComponent", "PartComponent">;
#pragma once

#include "CmpiManagedInstance.h"
#include "Publication.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <string>

namespace ZMV {

// One end: an object of the same provider, asked for its path each time, which must be there as long as the
// association; or another provider's object, whose path stays as it was when the association was made.
class End {
public:
    End(CmpiManagedInstance& member) : _member(&member) {}
    End(CmpiCpp::CmpiObjectPath path) : _path(std::move(path)) {}

    CmpiCpp::CmpiObjectPath path() const { return _member ? _member->getPath() : *_path; }
    bool hasPath(CmpiCpp::CmpiObjectPath const& path) const
    {
        return _member ? _member->hasPath(path) : *_path == path;
    }

private:
    CmpiManagedInstance* _member = nullptr;
    std::optional<CmpiCpp::CmpiObjectPath> _path;
};

class Association : public CmpiManagedInstanceAssociation {
public:
    struct Reference {
        char const* role;
        End end;
    };

    // The references are keys and properties in this order.
    Association(Logger const& logger, std::string const& nameSpace, std::string const& className, Reference first,
                Reference second);

    CmpiCpp::CmpiObjectPath getPath() override;
    CmpiCpp::CmpiInstance getInstance() override;
    CmpiCpp::CmpiName getClassName() override { return _self.className(); }
    CmpiCpp::CmpiObjectPath getAssociatedPath(CmpiCpp::CmpiObjectPath const& path) override;

protected:
    // What the instance has besides its references.
    virtual void addProperties(CmpiCpp::CmpiInstance&) {}

    Logger& logger() { return _self.logger(); }

private:
    Publication _self;
    Reference _first;
    Reference _second;
};

// A text as a template argument.
template <size_t Size>
struct Name {
    constexpr Name(char const (&characters)[Size]) { std::copy_n(characters, Size, text); }
    char text[Size];
};

// A class that has only its two references.
template <Name ClassName, Name FirstRole, Name SecondRole>
class AssociationOf : public Association {
public:
    AssociationOf(Logger const& logger, std::string const& nameSpace, End first, End second)
        : Association(logger, nameSpace, ClassName.text, {FirstRole.text, std::move(first)},
                      {SecondRole.text, std::move(second)})
    {
    }
};

} // namespace ZMV
