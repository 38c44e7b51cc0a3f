#pragma once

#include "Bay.h"
#include "CmpiManagedInstanceCollection.h"
#include "RedundancySet.h"

namespace ZMV {

// All fans or all power supplies, with their status as one.
class BayCollection : public Element {
public:
    // What the classes say differently.
    struct Texts {
        char const* device; // "fan", for log lines
        char const* caption;
        char const* description; // goes before the text of the status
        char const* ok;
        char const* degraded;
        char const* failed;
    };

    BayCollection(Logger const& logger, std::string const& nameSpace, std::string const& className, Texts const& texts);

    // Makes the status anew from all devices and redundancy sets of the provider.
    void updateStatus(CmpiManagedInstanceCollection const& instances);

protected:
    // Whether a device or a redundancy set takes part.
    virtual bool counts(CmpiManagedInstance&) { return true; }

private:
    enum Status : int { ok = 0, degraded = 2, failed = 3 };

    Status worst(Status status, CmpiManagedInstance& member);
    Status worst(Status status, BayDevice const& device);
    Status worst(Status status, RedundancySet& set);
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    Texts const _texts;
    Status _status = ok;
    bool _firstState = true;
};

} // namespace ZMV
