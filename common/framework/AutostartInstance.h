#pragma once

#include "Element.h"

#include <cstdint>

namespace ZMV {

// How the executive finds a provider and when it calls it.
struct Worker {
    char const* providerName;
    char const* autostartClass;
    uint16_t pollInterval; // seconds
    uint16_t stagger;      // what the first interval has behind it already
};

class AutostartInstance final : public Element {
public:
    AutostartInstance(Logger const& logger, std::string const& nameSpace, Worker const& worker);

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    Worker const _worker;
    std::string const _startedHostname;
};

} // namespace ZMV
