// The CIM classes that the object manager knows, and the providers that publish them. They are registered in text files
// with the extension ".classes". A "#" begins a comment. There are three kinds of lines:
//
//     provider ZMVFan libZMVFanProvider.so root/vrt
//     ZMV_Fan CIM_Fan
//     host
//
// The first line names a provider, its library and a namespace, in which it publishes the classes on the following
// lines. The second line defines a class and its superclass. After the line "host", the classes belong to no provider.
//
// The standard superclasses are defined in cim.classes. There, all association classes are derived from "association".
// This is how the object manager finds the providers of associations.
#pragma once

#include <filesystem>
#include <iosfwd>
#include <map>
#include <string>
#include <vector>

namespace cimom {

class Registry {
public:
    // A class with the provider that publishes it.
    struct PublishedClass {
        std::string className;
        std::string nameSpace;
        std::string provider;
        std::filesystem::path library;
    };

    // Reads the standard classes, and all ".classes" files in the folder. The folder may be missing. Throws
    // std::runtime_error if a file contains an invalid line. The message names the file and the line.
    explicit Registry(std::filesystem::path const& folder);

    bool hasClass(std::string const& className) const;
    // Returns whether the class is the same as the superclass, or is derived from it.
    bool isA(std::string const& className, std::string const& superclass) const;

    std::vector<PublishedClass> const& getPublishedClasses() const { return _publishedClasses; }
    // Returns null if no provider publishes this class in the namespace.
    PublishedClass const* findPublishedClass(std::string const& nameSpace, std::string const& className) const;
    // Returns the published classes in the namespace that are derived from the superclass, and the superclass itself if
    // it is published.
    std::vector<PublishedClass const*> findPublishedSubclasses(std::string const& nameSpace,
                                                               std::string const& superclass) const;

private:
    struct NameOrder {
        bool operator()(std::string const& left, std::string const& right) const;
    };

    // Reads the classes from the text of a ".classes" file. "file" is the path of this file. It is needed for error
    // messages, and to find the libraries, whose paths are relative to the folder of the file.
    void readClasses(std::istream& text, std::filesystem::path const& file);
    void addClass(PublishedClass const& newClass, std::string const& superclass);

    // The name of the direct superclass of each class, or an empty string if the class has no superclass. The keys are
    // the names of the classes.
    std::map<std::string, std::string, NameOrder> _superclasses;
    std::vector<PublishedClass> _publishedClasses; // in the order of the files and their lines
};

} // namespace cimom
