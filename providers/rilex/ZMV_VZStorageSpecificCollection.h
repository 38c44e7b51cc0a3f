#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Element.h"

namespace ZMV {

// Has the common status of all RAID controllers. The status of the server depends on it.
class ZMV_VZStorageSpecificCollection final : public IdentifiedElement {
public:
    explicit ZMV_VZStorageSpecificCollection(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_VZStorageSpecificCollection", "ZMV_VZStorageSpecificCollection-1")
    {
    }

    // Sets the status to the worst status among the controllers. A controller whose status is unknown although it
    // responds is considered to have failed. If a controller doesn't respond, or if `areAllControllersPublished` is
    // false, the common status is at best unknown.
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool areAllControllersPublished);
    bool visible() const override { return _mayHaveControllers; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayHaveControllers = true; // false if the server certainly has no RAID controllers
};

} // namespace ZMV
