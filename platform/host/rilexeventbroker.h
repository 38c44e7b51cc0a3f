// The events of the RAID controllers: something has changed at a controller or at what is attached to it.
#pragma once

#include "pcidev.h"

#include <functional>
#include <memory>

// Calls the listener at each event, from any thread, until its own end.
class RilexEventBroker {
public:
    using Listener = std::function<void(pcidev_t const& controller)>;

    explicit RilexEventBroker(Listener listener);
    ~RilexEventBroker();
    RilexEventBroker(RilexEventBroker const&) = delete;
    RilexEventBroker& operator=(RilexEventBroker const&) = delete;

private:
    class Connection;
    std::unique_ptr<Connection> const _connection;
};
