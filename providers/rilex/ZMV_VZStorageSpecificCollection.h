#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Element.h"

namespace ZMV {

// The status of all controllers together, which the server's own status follows.
class ZMV_VZStorageSpecificCollection final : public IdentifiedElement {
public:
    explicit ZMV_VZStorageSpecificCollection(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_VZStorageSpecificCollection", "ZMV_VZStorageSpecificCollection-1")
    {
    }

    // Takes the worst of the array systems' statuses. One that is told as unknown counts as failed; while nothing is
    // worse than that something isn't told, the status is unknown.
    void updateStatus(CmpiManagedInstanceCollection const& instances, bool isComplete);
    bool visible() const override { return _mayBeAny; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus _status = operationalStatus::ok;
    bool _mayBeAny = true; // or else there turned out to be no controllers
};

} // namespace ZMV
