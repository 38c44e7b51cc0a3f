#pragma once

#include "CmpiMBService.h"
#include "Logger.h"

#include <initializer_list>
#include <utility>

namespace ZMV {

// Creates a subscription that receives all alerts and discards them. The suite needs this subscription because the
// object manager lets providers send alerts only while there is at least one subscription.
class AlertSubscription {
public:
    // The context must outlive this object.
    AlertSubscription(CmpiCpp::CmpiContext const& context, Logger const& logger);

    // Creates the subscription if it doesn't exist. If it can't be created, removes all subscriptions of this suite
    // and tries again, because an old subscription may have caused the failure. Throws CmpiStatus if the second attempt
    // fails, too.
    void createIfMissing();

private:
    bool exists() const;
    void createSubscription() const;
    void createInstance(CmpiCpp::CmpiObjectPath const& path,
                        std::initializer_list<std::pair<char const*, char const*>> properties) const;
    // Removes all subscriptions that the suite has created, with their filters and handlers.
    void removeOwnSubscriptions() const;
    // Removes a subscription, its filter and its handler if the suite has created the subscription. Keeps the
    // subscriptions of clients.
    void removeIfOwn(CmpiCpp::CmpiInstance const& subscription) const;
    // Deletes instances. Continues with the next instance if one can't be deleted.
    void deleteInstances(std::initializer_list<CmpiCpp::CmpiObjectPath> paths) const;

    CmpiCpp::CmpiContext const _context;
    Logger _logger;
    CmpiCpp::CmpiMBService const _service;
    CmpiCpp::CmpiObjectPath const _filter;
    CmpiCpp::CmpiObjectPath const _handler;
    CmpiCpp::CmpiObjectPath _subscription;
};

} // namespace ZMV
