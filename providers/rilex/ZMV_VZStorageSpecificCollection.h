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

    // Sets the common status to the worst status of all controllers. A controller that responds, but has an unknown
    // status, is treated as failed. The common status is unknown if a controller doesn't respond, or if
    // `areAllControllersPublished` is false, unless another controller has a problem.
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool areAllControllersPublished);
    bool visible() const override { return _mayHaveControllers; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayHaveControllers = true; // false if it is certain that the server has no RAID controllers
};

} // namespace ZMV
