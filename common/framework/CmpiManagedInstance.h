// The base class of the C++ objects that represent CIM instances.
#pragma once

#include "CmpiResults.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// The first constructor argument of each published object. Provider::publish() supplies it.
struct Publisher {
    Logger const& logger; // the logger of the provider
    char const* nameSpace;
};

// A path that is searched for in a collection. Comparing the paths of all instances would be slow, because instances
// don't store their paths, but create them each time. Therefore, canMatch() excludes most instances first.
class SearchedPath {
public:
    explicit SearchedPath(CmpiCpp::CmpiObjectPath searchedPath);

    // Returns whether an instance with this class and this key value may have the searched path. The class must be the
    // same, and one of the keys in the searched path must have the value keyValue. If keyValue is empty, only the class
    // is compared.
    bool canMatch(CmpiCpp::CmpiName const& className, std::string const& keyValue) const;

    CmpiCpp::CmpiObjectPath const path;

private:
    CmpiCpp::CmpiName const _className;
    std::vector<std::string> _keyValues;
};

// Represents a CIM instance that a provider publishes. Derived classes add its keys and properties.
//
// An object doesn't store its path or its CIM instance, but creates them for each request from the current data.
// Provider uses these objects under its lock, so they need no lock of their own.
class CmpiManagedInstance {
public:
    CmpiManagedInstance(Publisher const& publisher, char const* className);
    CmpiManagedInstance(CmpiManagedInstance const&) = delete;
    CmpiManagedInstance& operator=(CmpiManagedInstance const&) = delete;
    virtual ~CmpiManagedInstance() = default;

    CmpiCpp::CmpiObjectPath getPath() const;
    // Returns the CIM instance. Its first properties are the keys.
    CmpiCpp::CmpiInstance getInstance() const;
    // Calls a CIM method of the instance. By default, throws CMPI_RC_ERR_METHOD_NOT_FOUND.
    virtual void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result);
    CmpiCpp::CmpiName const& getClassName() const { return _className; }
    char const* nameSpace() const { return _nameSpace; }

    // Returns whether getPath() equals the searched path. This is usually faster than calling getPath().
    bool hasPath(SearchedPath const& searchedPath) const;

    // Returns whether clients can see the instance. A hidden instance, such as a fan that has been removed, stays in
    // its collection, and can become visible again.
    virtual bool visible() const { return true; }

protected:
    virtual void addKeys(CmpiCpp::CmpiObjectPath& path) const = 0;
    // Adds all properties except the keys.
    virtual void addProperties(CmpiCpp::CmpiInstance& instance) const = 0;
    // Returns the value of the key that distinguishes the instance from other instances of its class. hasPath()
    // compares this value first, to save time. The default is an empty string, which means that no single key
    // distinguishes the instances.
    virtual std::string const& getDistinguishingKey() const;

    Logger const _logger; // adds the name of the CIM class to each message

private:
    char const* const _nameSpace;
    CmpiCpp::CmpiName const _className;
};

} // namespace ZMV
