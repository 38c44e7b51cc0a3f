// What a provider publishes: one object for each CIM instance. Paths and instances are made anew whenever they are
// asked for, under the lock of the provider.
#pragma once

#include "CmpiResults.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// Who publishes an instance, and in which namespace.
struct Publisher {
    Logger const& logger;
    char const* nameSpace;
};

// A path that is looked for among many instances.
class SearchedPath {
public:
    explicit SearchedPath(CmpiCpp::CmpiObjectPath sought);

    // Whether an instance of the class may have it that has the text among its keys: spares making the paths of most.
    bool mayBelongTo(CmpiCpp::CmpiName const& className, std::string const& key) const;

    CmpiCpp::CmpiObjectPath const path;

private:
    CmpiCpp::CmpiName const _className;
    std::vector<std::string> _keys;
};

// A class names its keys and its properties; the rest is here.
class CmpiManagedInstance {
public:
    CmpiManagedInstance(Publisher const& publisher, char const* className);
    CmpiManagedInstance(CmpiManagedInstance const&) = delete;
    CmpiManagedInstance& operator=(CmpiManagedInstance const&) = delete;
    virtual ~CmpiManagedInstance() = default;

    CmpiCpp::CmpiObjectPath getPath() const;
    CmpiCpp::CmpiInstance getInstance() const; // begins with the keys
    virtual void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result);
    CmpiCpp::CmpiName const& getClassName() const { return _className; }
    char const* nameSpace() const { return _nameSpace; }

    // Whether getPath() equals the path.
    bool hasPath(SearchedPath const& sought) const;

    // A hidden instance stays in its collection but no request sees it.
    virtual bool visible() const { return true; }

protected:
    virtual void addKeys(CmpiCpp::CmpiObjectPath& path) const = 0;
    // What the instance has besides its keys.
    virtual void addProperties(CmpiCpp::CmpiInstance& instance) const = 0;
    // The text that tells it apart from others of its class, which is one of its keys; empty when there is none.
    virtual std::string const& getDistinguishingKey() const;

    Logger const _logger; // under the class's name

private:
    char const* const _nameSpace;
    CmpiCpp::CmpiName const _className;
};

} // namespace ZMV
