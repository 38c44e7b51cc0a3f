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

    // Sets the status of the collection to the worst of these statuses, or to OK if there are none:
    // - the status of each controller, or "error" if this status is unknown although all data could be read
    // - "unknown" if `areAllControllersPublished` is false
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool areAllControllersPublished);
    bool visible() const override { return _mayHaveControllers; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayHaveControllers = true; // false if it is certain that the server has no RAID controllers
};

} // namespace ZMV
