#pragma once

#include "Element.h"

#include <cstdint>

namespace ZMV {

// Describes how the executive (ZMVExecutiveProvider) finds another provider, and how often it calls this provider.
struct Worker {
    char const* providerName;
    char const* autostartClass; // the CIM class of the AutostartInstance
    uint16_t pollInterval;      // seconds between two calls
    // The first call comes after (pollInterval - firstCallAdvance) seconds, or immediately if the difference is
    // negative. Published as the property "WorkerPollIntervalStagger".
    uint16_t firstCallAdvance;
};

// The CIM instance by which the executive (ZMVExecutiveProvider) finds a provider. It also contains how often the
// provider must be called.
class AutostartInstance final : public Element {
public:
    AutostartInstance(Publisher const& publisher, Worker const& worker)
        : Element(publisher, worker.autostartClass), _worker(worker), _startedHostname(ZMVUtil::getHostName())
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Worker const _worker;
    std::string const _startedHostname;
};

} // namespace ZMV
