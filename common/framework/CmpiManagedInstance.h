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
class SoughtPath {
public:
    explicit SoughtPath(CmpiCpp::CmpiObjectPath sought);

    // Whether an instance of the class may have it that has the text among its keys: spares making the paths of most.
    bool mayBeOf(CmpiCpp::CmpiName const& className, std::string const& key) const;

    CmpiCpp::CmpiObjectPath const path;

private:
    CmpiCpp::CmpiName const _className;
    std::vector<std::string> _keys;
};

class CmpiManagedInstance {
public:
    CmpiManagedInstance(Publisher const& by, char const* className);
    CmpiManagedInstance(CmpiManagedInstance const&) = delete;
    CmpiManagedInstance& operator=(CmpiManagedInstance const&) = delete;
    virtual ~CmpiManagedInstance() = default;

    virtual CmpiCpp::CmpiObjectPath getPath() const = 0;
    virtual CmpiCpp::CmpiInstance getInstance() const = 0;
    virtual void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result);
    CmpiCpp::CmpiName const& getClassName() const { return _className; }
    char const* nameSpace() const { return _nameSpace; }

    // Whether getPath() equals the path.
    bool hasPath(SoughtPath const& sought) const;

    // A hidden instance stays in its collection but no request sees it.
    virtual bool visible() const { return true; }

protected:
    // The text that tells it apart from others of its class, which is one of its keys; empty when there is none.
    virtual std::string const& ownKey() const;
    // On this host, without keys.
    CmpiCpp::CmpiObjectPath makePath() const;

    Logger const _logger; // under the class's name

private:
    char const* const _nameSpace;
    CmpiCpp::CmpiName const _className;
};

} // namespace ZMV
