// The adapter for the server's RAID controllers, with their drives, volumes, enclosures and licenses.
//
//     for (auto* controller = adapter->getFirstData(); controller; controller = adapter->getNextData(controller))
//         publish(*controller->getState());
#pragma once

#include "RilexController.h"
#include "hostTime.h"
#include "rilexeventbroker.h"

#include <optional>
#include <stop_token>
#include <thread>

// Finds the RAID controllers, and starts a thread that keeps their data up to date. The thread reads all controllers
// every 30 seconds, and a single controller whenever it sends an event.
class InternalRilexControllerMRA {
public:
    // Doesn't access the hardware, because the constructor of the provider calls this constructor, and must not wait
    // for the hardware (see AlertingProvider).
    explicit InternalRilexControllerMRA(Logger const& logger);
    ~InternalRilexControllerMRA();

    // getFirstData() and getNextData() return the controllers one by one, and null after the last controller. The
    // adapter owns the controllers. Call the functions only from one thread at a time. getFirstData() throws
    // std::system_error if it can't start the thread that reads the controllers.
    RilexController* getFirstData();
    RilexController* getNextData(RilexController const* previous);
    // Returns true if the search for controllers has succeeded. Until then, each call of getFirstData() repeats the
    // search.
    bool isComplete() const;

private:
    using Addresses = std::vector<pcidev_t>;

    void findControllers();
    void startReader();
    void refreshRegularly(host::IntervalTimer& timer, std::stop_token const& stop);
    void refreshAllControllers();
    // Reads the controllers with these addresses again, and all controllers that couldn't be read completely the last
    // time.
    void refreshChangedControllers(Addresses const& changedControllers);
    void addEvent(pcidev_t const& controller);
    Addresses takeEvents();

    Logger const _logger;
    RilexController::SerialNumberOwners _serialNumberOwners;
    std::vector<std::unique_ptr<RilexController>> _controllers;
    PolledValue<std::vector<host::RaidBoard>> _foundBoards;
    std::mutex _mutex;                           // protects _events and _timer
    Addresses _events;                           // the controllers that have sent an event since they were last read
    std::unique_ptr<host::IntervalTimer> _timer; // wakes the thread _reader
    std::optional<RilexEventBroker> _eventBroker;
    std::jthread _reader;
};

// The caller owns the adapter.
InternalRilexControllerMRA* internalRilexControllerMRAFactory(Logger const& logger);
