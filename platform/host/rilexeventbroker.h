#pragma once

#include "pcidev.h"

#include <functional>
#include <memory>

// Calls a function whenever a RAID controller, or a device that is connected to the controller, has changed. The
// function can be called on any thread. It is no longer called after this object has been destroyed.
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
