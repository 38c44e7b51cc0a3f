// Which classes there are, and which plug-in publishes them.
//
// They stand in text files named *.classes, with "#" before a comment:
//
//     provider ZMVFan libZMVFanProvider.so root/vrt    the provider of the classes below, its library, their namespace
//     ZMV_Fan CIM_Fan                                  a class and its superclass
//     host                                             the classes below belong to no provider
//
// The standard superclasses stand in cim.classes. There the association classes stand below "association", by which
// the object manager knows whom to ask for associations.
#pragma once

#include <filesystem>
#include <iosfwd>
#include <map>
#include <string>
#include <vector>

namespace cimom {

class Registry {
public:
    struct Published {
        std::string className;
        std::string nameSpace;
        std::string provider;
        std::filesystem::path library;
    };

    // The standard classes and those of the files in the folder; no folder, no more classes. Throws std::runtime_error
    // with the place of a line that can't be used.
    explicit Registry(std::filesystem::path const& folder);

    bool knows(std::string const& className) const;
    bool isA(std::string const& className, std::string const& superclass) const; // itself included

    std::vector<Published> const& published() const { return _published; }
    Published const* publisher(std::string const& nameSpace,
                               std::string const& className) const; // null: the host itself
    std::vector<Published const*> published(std::string const& nameSpace, std::string const& superclass) const;

private:
    struct NameOrder {
        bool operator()(std::string const& left, std::string const& right) const;
    };

    void read(std::istream& lines, std::filesystem::path const& file);
    void add(Published const& entry, std::string const& superclass);

    std::map<std::string, std::string, NameOrder> _superclasses; // empty above a root
    std::vector<Published> _published;                           // in the order of the files
};

} // namespace cimom
