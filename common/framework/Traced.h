// For the classes whose every call leaves a line in the log:
//
//     using ZMV_MPInstalledFirmwareIdentity = Traced<AssociationOf<"ZMV_MPInstalledFirmwareIdentity", ...>>;
#pragma once

#include "CmpiManagedInstance.h"

namespace ZMV {

template <class Instance>
class Traced : public Instance {
public:
    using Instance::Instance;

    CmpiCpp::CmpiObjectPath getPath() override
    {
        this->logger().info("getPath()");
        return Instance::getPath();
    }
    CmpiCpp::CmpiInstance getInstance() override
    {
        this->logger().info("getInstance()");
        return Instance::getInstance();
    }
};

// The same for an association that also tells when it is asked for its other end.
template <class Instance>
class TracedAssociation : public Traced<Instance> {
public:
    using Traced<Instance>::Traced;

    CmpiCpp::CmpiObjectPath getAssociatedPath(CmpiCpp::CmpiObjectPath const& path) override
    {
        this->logger().info("getAssociatedPath()");
        return Instance::getAssociatedPath(path);
    }
};

} // namespace ZMV
