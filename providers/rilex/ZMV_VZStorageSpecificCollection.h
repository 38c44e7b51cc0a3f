#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Element.h"

namespace ZMV {

// Publishes the worst status of all RAID controllers. The status of the server includes this status.
class ZMV_VZStorageSpecificCollection final : public IdentifiedElement {
public:
    explicit ZMV_VZStorageSpecificCollection(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_VZStorageSpecificCollection", "ZMV_VZStorageSpecificCollection-1")
    {
    }

    // Sets the status of the collection to the worst status of all controllers, or to OK if there are no controllers.
    // - If all data of a controller could be read, but its status is "unknown", the controller is treated as failed.
    // - If `areAllControllersPublished` is false, the server may have more controllers. Their status is unknown. The
    //   provider also passes false if the driver of a controller hangs.
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool areAllControllersPublished);
    bool visible() const override { return _mayHaveControllers; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayHaveControllers = true; // false if it is certain that the server has no RAID controllers
};

} // namespace ZMV
