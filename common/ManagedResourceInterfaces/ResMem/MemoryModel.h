// Describes the memory of the server: the sockets that the firmware's tables list, and the state that the ROM reports.
#pragma once

#include "PolledValue.h"
#include "SmBios.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

// The modes in which the server can protect its memory against errors. It isn't known what mode6 does. The name refers
// to the number that the ROM reports for this mode.
enum class MemoryMode : uint8_t { none, onlineSpare, mirrored, advancedEcc, mode6, lockstep };

struct MemoryModel {
    // Determines what a `Unit` of the model stands for, and how its sockets are numbered.
    enum class Layout : uint8_t {
        boards = 0,
        processors = 1,
        boardsOfProcessors = 2,
        processorsWithConsecutiveSockets = 3 // the socket numbers continue from one processor to the next
    };

    // The state of the module in a socket, as reported by the ROM.
    struct Module {
        bool present;
        bool degraded;
        bool failed;
        bool inUse;
        bool redundant; // true if the module is a spare or a part of a mirror
        friend bool operator==(Module const&, Module const&) = default;
    };

    struct Socket {
        DmiMemoryDevice device;
        DmiMemoryDeviceMappedAddress address;
        DmiVRTDIMMAttributes attributes;
        PolledValue<Module> module;
        // The SPD data (serial presence detect): 256 bytes in which the module describes itself. Empty until all bytes
        // have been read.
        std::vector<uint8_t> spd;
        // The usable part of the module's memory, in MB. std::nullopt until the ROM has reported the state of the
        // module. In the mode onlineSpare, the value then stays the same even if the module fails, because a spare
        // replaces the module.
        std::optional<uint32_t> available;

        // Returns whether the socket contains a module. Uses the firmware's tables until the ROM has reported the state
        // of the socket.
        bool hasModule() const { return module.lastKnown() ? module.lastKnown()->present : device.getMegabytes() > 0; }
        bool hasModuleInUnknownState() const { return hasModule() && !module.isKnown(); }
        bool hasFaultyModule() const
        {
            auto const& last = module.lastKnown();
            return last && last->present && (last->degraded || last->failed);
        }
    };

    struct BoardState {
        bool inUse;
        bool locked;
        bool removable; // true if the board can be removed while the server is running
        friend bool operator==(BoardState const&, BoardState const&) = default;
    };

    // A memory board, or the sockets of a processor.
    struct Unit {
        uint8_t processor = 0xFF; // number of the processor to which a board belongs; 0 or 0xFF: none
        std::map<uint8_t, Socket> sockets;
        PolledValue<BoardState> state;
        bool degraded = false;
        uint32_t total = 0;     // in MB
        uint32_t available = 0; // in MB
    };

    // The memory modes that the server supports.
    struct Capabilities {
        bool onlineSpare;
        bool mirrored;
        bool lockstep;
        friend bool operator==(Capabilities const&, Capabilities const&) = default;
    };

    struct Redundancy {
        MemoryMode mode;
        bool isIntact; // false if a failure has impaired the redundancy
        friend bool operator==(Redundancy const&, Redundancy const&) = default;
    };

    Layout layout = Layout::boards;
    std::map<uint8_t, Unit> units;
    uint16_t operatingSpeed = 0;   // in MHz
    uint16_t operatingVoltage = 0; // in mV
    PolledValue<Capabilities> capabilities;
    PolledValue<MemoryMode> configuredMode;
    PolledValue<MemoryMode> currentMode;
    PolledValue<uint32_t> redundancyStatus; // as reported by the ROM; see decodeRedundancy() in updateFromRom.cpp
    std::optional<Redundancy> redundancy;   // calculated by updateFromRom() and applyEvent()
    bool hasFailedOver = false;             // true if failed memory has been replaced by its mirror
};
