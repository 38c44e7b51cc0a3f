#pragma once

#include "Element.h"

#include <cstdint>

namespace ZMV {

// How the executive finds a provider and when it calls it.
struct Worker {
    char const* providerName;
    char const* autostartClass;
    uint16_t pollInterval; // seconds
    uint16_t stagger;      // by so many seconds the first interval is shorter
};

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
