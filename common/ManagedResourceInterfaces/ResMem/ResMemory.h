#pragma once

#include "BmcMemory.h"
#include "MemoryModel.h"
#include "RomViaManagementProcessor.h"
#include "hostTime.h"
#include "modelling.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <mutex>
#include <thread>

// Reads the state of the server's memory from the ROM. A thread checks for changes every two minutes.
class ResMemory {
public:
    explicit ResMemory(Logger const& logger);

    // Returns whether the firmware's tables could be read. Without them, it is unknown how to call the ROM.
    bool hasFirmwareTables() const { return _hasFirmwareTables; }

    // Returns the state that the last check has found. Returns null if the server's ROM has no memory functions or
    // can't be called, or if the firmware's tables can't be read or list no memory sockets. Thread-safe.
    std::shared_ptr<MemoryModel const> getModel() const;

    // Returns whether the state of the memory has been updated since the last call of this function, or since the start
    // if this is the first call. If it returns true, getModel() already returns the new state.
    bool MemoryEventOccured() { return _hasChanged.exchange(false); }

    // Returns true if the ROM hasn't responded for more than five minutes to the thread that reads it. Until it
    // responds, new memory errors can't be noticed.
    bool isHanging() const;

private:
    RomServices& getRom() { return _managementProcessor ? static_cast<RomServices&>(*_managementProcessor) : *_device; }
    bool recreateModelIfNeeded();
    void updateAndPublishModel(std::stop_token const& stop);
    std::optional<bool> checkForMemoryEvents(std::stop_token const& stop);
    bool isSpdReadFromBmc() const;
    bool updateSpdData(bool hasNewErrors, std::stop_token const& stop);
    bool readSpd(uint8_t unit, uint8_t socketNumber, MemoryModel::Socket& socket, size_t begin,
                 std::stop_token const& stop);
    std::vector<uint8_t> readPartOfSpd(uint8_t unit, uint8_t socketNumber, size_t begin);
    bool tryToPublishModel();

    Logger const _logger;
    SmBios _firmware;
    bool const _hasFirmwareTables;
    BmcMemory _bmc;
    std::optional<RomDevice> _device;
    // If this member has a value, getRom() returns the management processor instead of _device.
    std::optional<RomViaManagementProcessor> _managementProcessor;
    MemoryModel _model;        // only used by the constructor and the thread; getModel() returns a copy
    PolledValue<bool> _events; // whether the last check found memory events

    mutable std::mutex _mutex; // protects _publishedModel
    std::shared_ptr<MemoryModel const> _publishedModel;
    std::atomic<bool> _hasChanged = false;
    std::atomic<std::chrono::seconds> _lastProgress = host::getMonotonicSeconds(); // of _thread
    std::optional<host::IntervalTimer> _timer; // created immediately before the thread; see IntervalTimer
    std::jthread _thread;                      // declared last, so that it ends before the other members are destroyed
};
