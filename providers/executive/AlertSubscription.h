#pragma once

#include "CmpiMBService.h"
#include "Logger.h"

#include <initializer_list>
#include <utility>

namespace ZMV {

// The subscription to all alerts, which are then thrown away. It is there because the object manager lets providers
// send alerts only while somebody has subscribed. The context must live as long as the object.
class AlertSubscription {
public:
    AlertSubscription(CmpiCpp::CmpiContext const& context, Logger const& logger);

    // Makes it unless it exists already, and clears away what an earlier one left behind if that is in the way. Throws
    // CmpiStatus when it can't be made.
    void ensure();

private:
    bool exists() const;
    void create() const;
    void create(CmpiCpp::CmpiObjectPath const& path,
                std::initializer_list<std::pair<char const*, char const*>> texts) const;
    void removeEarlier() const;
    void removeIfEarlier(CmpiCpp::CmpiInstance const& subscription) const;
    void remove(std::initializer_list<CmpiCpp::CmpiObjectPath> paths) const;

    CmpiCpp::CmpiContext const _context;
    Logger _logger;
    CmpiCpp::CmpiMBService const _service;
    CmpiCpp::CmpiObjectPath const _filter;
    CmpiCpp::CmpiObjectPath const _handler;
    CmpiCpp::CmpiObjectPath _subscription;
};

} // namespace ZMV
