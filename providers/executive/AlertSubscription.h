#pragma once

#include "CmpiMBService.h"
#include "Logger.h"

#include <initializer_list>
#include <utility>

namespace ZMV {

// Creates a subscription that receives all alerts and discards them. It is needed because the object manager lets
// providers send alerts only while there is a subscription.
class AlertSubscription {
public:
    // The context must outlive this object.
    AlertSubscription(CmpiCpp::CmpiContext const& context, Logger const& logger);

    // Creates the subscription if it doesn't exist. If that fails, removes old subscriptions of this suite, which may
    // be the reason, and tries again. Throws CmpiStatus if the second attempt fails, too.
    void createIfMissing();

private:
    bool exists() const;
    void createSubscription() const;
    void createInstance(CmpiCpp::CmpiObjectPath const& path,
                        std::initializer_list<std::pair<char const*, char const*>> properties) const;
    void removeOldSubscriptions() const;
    // Removes a subscription, its filter and its handler if the suite has created them. Subscriptions of clients are
    // kept.
    void removeIfOwn(CmpiCpp::CmpiInstance const& subscription) const;
    // Deletes instances. Failures are only logged.
    void deleteInstances(std::initializer_list<CmpiCpp::CmpiObjectPath> paths) const;

    CmpiCpp::CmpiContext const _context;
    Logger _logger;
    CmpiCpp::CmpiMBService const _service;
    CmpiCpp::CmpiObjectPath const _filter;
    CmpiCpp::CmpiObjectPath const _handler;
    CmpiCpp::CmpiObjectPath _subscription;
};

} // namespace ZMV
