#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "PluggedDevice.h"
#include "RedundancySet.h"

namespace ZMV {

// All fans or all power supplies, with their status as one.
class PluggedCollection : public IdentifiedElement {
public:
    // What the classes say differently.
    struct Texts {
        char const* caption;
        char const* description; // goes before the text of the status
        char const* ok;
        char const* unknown;
        char const* degraded;
        char const* failed;
    };

    PluggedCollection(Publisher const& publisher, char const* className, Texts const& texts)
        : IdentifiedElement(publisher, className, makeNumberedId(className, 1)), _texts(texts)
    {
    }

    // Makes the status anew from all devices and redundancy sets of the provider.
    void updateStatus(CmpiManagedInstanceCollection const& instances);

protected:
    // Whether a device or a redundancy set takes part.
    virtual bool affectsStatus(CmpiManagedInstance const&) const { return true; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Texts const _texts;
    operationalStatus _status = operationalStatus::ok;
};

} // namespace ZMV
