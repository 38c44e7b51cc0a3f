#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "PluggedDevice.h"
#include "RedundancySet.h"

namespace ZMV {

// The collection of all fans or of all power supplies. It publishes their combined status.
class PluggedCollection : public IdentifiedElement {
public:
    // Texts that differ between fans and power supplies.
    struct Texts {
        char const* caption;
        char const* description; // is followed by the text for the current status
        char const* ok;
        char const* unknown;
        char const* degraded;
        char const* failed;
    };

    PluggedCollection(Publisher const& publisher, char const* className, Texts const& texts)
        : IdentifiedElement(publisher, className, makeNumberedId(className, 1)), _texts(texts)
    {
    }

    // Calculates the status of the collection from all devices and redundancy sets among the instances.
    void updateStatus(CmpiManagedInstanceCollection const& instances);

protected:
    // Returns whether the status of the collection depends on this device or redundancy set.
    virtual bool affectsStatus(CmpiManagedInstance const&) const { return true; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Texts const _texts;
    operationalStatus _status = operationalStatus::ok;
};

} // namespace ZMV
