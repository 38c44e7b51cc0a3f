// What a provider publishes: one object for each CIM instance. Paths and instances are made anew whenever they are
// asked for. All of these are called under the lock of the collection that holds the object, so they must not come back
// to it.
#pragma once

#include "CmpiResults.h"

#include <atomic>
#include <vector>

namespace ZMV {

class CmpiManagedInstance {
public:
    CmpiManagedInstance() = default;
    CmpiManagedInstance(CmpiManagedInstance const&) = delete;
    CmpiManagedInstance& operator=(CmpiManagedInstance const&) = delete;
    virtual ~CmpiManagedInstance() = default;

    virtual CmpiCpp::CmpiObjectPath getPath() = 0;
    virtual CmpiCpp::CmpiInstance getInstance() = 0;
    virtual void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result);
    virtual CmpiCpp::CmpiName getClassName() = 0;

    // Whether getPath() equals the path. Costs next to nothing when the class is another one.
    bool hasPath(CmpiCpp::CmpiObjectPath const& path);

    // A hidden instance stays in its collection but no request sees it.
    bool visible() const { return _visible; }
    void setVisible(bool visible) { _visible = visible; }

private:
    std::atomic<bool> _visible = true;
};

class CmpiManagedInstanceAssociation : public CmpiManagedInstance {
public:
    // The other end when the path is one end, else the empty path.
    virtual CmpiCpp::CmpiObjectPath getAssociatedPath(CmpiCpp::CmpiObjectPath const& path) = 0;
};

// An association of more than two objects.
class CmpiManagedInstanceMultiAssociation : public CmpiManagedInstance {
public:
    // The other ends when the path is one of them, else none.
    virtual std::vector<CmpiCpp::CmpiObjectPath> getAssociatedPath(CmpiCpp::CmpiObjectPath const& path) = 0;
};

} // namespace ZMV
