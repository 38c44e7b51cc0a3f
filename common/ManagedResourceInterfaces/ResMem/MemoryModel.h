// The server's memory as its ROM knows it: what the firmware's tables say of the sockets, and what the ROM has answered
// so far. Sizes are in MB.
#pragma once

#include "PolledValue.h"
#include "SmBios.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

// How modules back each other up.
enum class MemoryMode : uint8_t { none, onlineSpare, mirrored, advancedEcc, mode6, lockstep };

struct MemoryModel {
    enum class Layout : uint8_t {
        boards = 0,
        processors = 1,
        boardsOfProcessors = 2,
        processorsInOneRow = 3 // the ROM numbers the sockets of all processors in one row
    };

    // What the ROM says of a socket.
    struct Module {
        bool present;
        bool degraded;
        bool failed;
        bool inUse;
        bool redundant; // a spare, or a part of a mirror
        friend bool operator==(Module const&, Module const&) = default;
    };

    struct Socket {
        DmiMemoryDevice device;
        DmiMemoryDeviceMappedAddress address;
        DmiVRTDIMMAttributes attributes;
        PolledValue<Module> module;
        std::vector<uint8_t> spd; // in which the module describes itself: 256 bytes, or none while they are unread
        std::optional<uint32_t> available; // MB; what a spare takes over is not lost

        // The firmware's word counts until the ROM has answered.
        bool holdsModule() const { return module.lastKnown() ? module.lastKnown()->present : device.megabytes() > 0; }
        bool holdsUnknownModule() const { return holdsModule() && !module.isKnown(); }
        bool holdsBadModule() const
        {
            auto const& last = module.lastKnown();
            return last && last->present && (last->degraded || last->failed);
        }
    };

    struct BoardState {
        bool atWork;
        bool locked;
        bool removable; // while the server runs
        friend bool operator==(BoardState const&, BoardState const&) = default;
    };

    // A board, or the sockets of one processor.
    struct Unit {
        uint8_t processor = 0xFF; // that a board belongs to; 0 or 0xFF: none
        std::map<uint8_t, Socket> sockets;
        PolledValue<BoardState> state;
        bool degraded = false;
        uint32_t total = 0;
        uint32_t available = 0;
    };

    struct Capabilities {
        bool onlineSpare;
        bool mirrored;
        bool lockstep;
        friend bool operator==(Capabilities const&, Capabilities const&) = default;
    };

    struct Redundancy {
        MemoryMode mode;
        bool isWhole;
        friend bool operator==(Redundancy const&, Redundancy const&) = default;
    };

    Layout layout = Layout::boards;
    std::map<uint8_t, Unit> units;
    uint16_t operatingSpeed = 0;   // MHz
    uint16_t operatingVoltage = 0; // mV
    PolledValue<Capabilities> capabilities;
    PolledValue<MemoryMode> configuredMode;
    PolledValue<MemoryMode> currentMode;
    PolledValue<uint32_t> redundancyStatus; // the ROM's number: 1 whole, 2 or 3 impaired
    std::optional<Redundancy> redundancy;   // what follows from it and the mode
    bool hasFailedOver = false;             // to the mirror
};
