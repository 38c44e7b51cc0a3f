#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Element.h"

namespace ZMV {

// Publishes the common status of all RAID controllers. The status of the server includes this status.
class ZMV_VZStorageSpecificCollection final : public IdentifiedElement {
public:
    explicit ZMV_VZStorageSpecificCollection(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_VZStorageSpecificCollection", "ZMV_VZStorageSpecificCollection-1")
    {
    }

    // Sets the common status to the worst status of a controller. A controller that responds, but has an unknown
    // status, is treated as failed. If a controller doesn't respond, or if `areAllControllersPublished` is false, the
    // common status is unknown, unless another controller has a problem.
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool areAllControllersPublished);
    bool visible() const override { return _mayHaveControllers; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayHaveControllers = true; // false if the server certainly has no RAID controllers
};

} // namespace ZMV
