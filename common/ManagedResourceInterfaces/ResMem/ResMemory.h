#pragma once

#include "BmcMemory.h"
#include "MemoryModel.h"
#include "RomBehindProcessor.h"
#include "hostTime.h"
#include "modelling.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

// The server's memory as its ROM knows it. A thread looks for changes every two minutes.
class ResMemory {
public:
    explicit ResMemory(Logger const& logger);

    // Whether the firmware's tables could be read. Without them nobody knows how to ask the ROM.
    bool hasFirmware() const { return _hasFirmware; }

    // As it was found last; null on servers where the ROM can't be asked. From any thread.
    std::shared_ptr<MemoryModel const> current() const;

    // Whether the memory has changed since the last call, or the start. The change is published by then.
    bool MemoryEventOccured() { return _hasChanged.exchange(false); }

private:
    RomServices& rom() { return _processor ? static_cast<RomServices&>(*_processor) : *_device; }
    bool describe();
    void look(std::stop_token const& stop);
    std::optional<bool> takeEvents(std::stop_token const& stop);
    bool bmcReadsModules() const;
    bool readModules(bool afterErrors, std::stop_token const& stop);
    bool readModule(uint8_t unit, uint8_t number, MemoryModel::Socket& socket, size_t begin,
                    std::stop_token const& stop);
    std::vector<uint8_t> readSome(uint8_t unit, uint8_t number, size_t begin);
    bool publish();

    Logger const _logger;
    SmBios _firmware;
    bool const _hasFirmware;
    BmcMemory _bmc;
    std::optional<RomDevice> _device;
    std::optional<RomBehindProcessor> _processor; // is asked rather than the device
    MemoryModel _model;                           // the next one to be published
    PolledValue<bool> _events;                    // whether there were any at the last look, or the start

    mutable std::mutex _mutex;
    std::shared_ptr<MemoryModel const> _current;
    std::atomic<bool> _hasChanged = false;
    std::optional<host::IntervalTimer> _watch; // with the thread
    std::jthread _thread;                      // ends before the others
};
