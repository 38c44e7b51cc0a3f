// The server's RAID controllers with their drives, volumes, enclosures and licences.
//
//     for (auto* controller = adapter->getFirstData(); controller; controller = adapter->getNextData(controller))
//         publish(*controller->current());
#pragma once

#include "RilexController.h"
#include "hostTime.h"
#include "rilexeventbroker.h"

#include <stop_token>
#include <thread>

// A thread keeps the controllers' states new: it reads a controller after each of its events, and all of them every
// half minute.
class InternalRilexControllerMRA {
public:
    explicit InternalRilexControllerMRA(Logger const& logger);
    ~InternalRilexControllerMRA();

    // The controllers in the order in which they were found; null after the last. They stay the adapter's, and live as
    // long as it. From one thread at a time. Throws std::system_error while there can't be a thread to read them.
    RilexController* getFirstData();
    RilexController* getNextData(RilexController const* previous);
    // False until they could be looked for; till then each getFirstData tries again.
    bool isComplete() const;

private:
    using Addresses = std::vector<pcidev_t>;

    void discover();
    void startReader();
    void keepCurrent(host::IntervalTimer& watch, std::stop_token const& stop);
    void refresh(Addresses const& changed);
    void noteEvent(pcidev_t const& controller);
    Addresses takeEvents();

    Logger const _logger;
    RilexController::SerialNumbers _serialNumbers;
    std::vector<std::unique_ptr<RilexController>> _controllers;
    PolledValue<std::vector<host::RaidBoard>> _found;
    std::mutex _mutex; // of the next two
    Addresses _events;
    std::unique_ptr<host::IntervalTimer> _watch; // the reader's
    RilexEventBroker const _broker;
    std::jthread _reader;
};

// The caller owns the adapter.
InternalRilexControllerMRA* internalRilexControllerMRAFactory(Logger const& logger);
