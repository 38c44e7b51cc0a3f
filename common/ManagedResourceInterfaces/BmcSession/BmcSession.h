// Functions that access the BMC. They open it, share an open BMC between several objects, and prevent threads from
// being blocked while the BMC hangs.
#pragma once

#include "Logger.h"
#include "orbmc.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>

namespace ZMV {

struct CloseBmc {
    void operator()(BMC_t* bmc) const
    {
        BMC_close(bmc);
        delete bmc;
    }
};

// An open BMC handle, or null. The destructor closes the handle.
using BmcHandle = std::unique_ptr<BMC_t, CloseBmc>;

// Selects the lists that BMC_open reads when it opens a handle. The values are the flags of BMC_open. Reading a list
// takes time, so choose only what you need. A handle that was opened with firmwareAndNics can't access the event log or
// the BMC's variables.
enum class BmcPreload { none = 97, sensors = 98, firmwareAndNics = 2 };

// Opens the BMC. On failure, returns null and logs the reason if there is a logger.
BmcHandle openBmc(BmcPreload preload = BmcPreload::none, Logger const* logger = nullptr);

// Calls a function of the BMC library and returns its result. While the BMC hangs, most calls return BMC_ERROR
// immediately, without calling the function.
//
//     callBmc(BMC_sensor_read, handle.get(), &sensor, &reading)
//
// Don't use callBmc to write data, or to read data that you want to change and write back. Such an operation should be
// attempted even while the BMC seems to hang.
int callBmc(std::function<int()> const& function);
template <class... Parameters>
int callBmc(int (*function)(BMC_t*, Parameters...), BMC_t* bmc, std::type_identity_t<Parameters>... arguments)
{
    return callBmc([&] { return function(bmc, arguments...); });
}

using BmcVariable = std::array<uint8_t, 256>;

// Reads a variable that is stored in the BMC. Returns `defaultValue` with its first bytes replaced by the bytes of the
// variable. Returns `defaultValue` if the variable doesn't exist, and std::nullopt if the BMC can't read the variable.
std::optional<BmcVariable> readBmcVariable(BMC_t& bmc, char const* name, BmcVariable const& defaultValue = {});

// Reads the event log entry with the number entry.number. If there is no such entry, reads the next entry. If all
// entries have lower numbers, sets entry.number to -1, but some BMCs return the newest entry instead. Returns 0 in all
// these cases, otherwise an error code. While the BMC or its event log hangs, most calls return BMC_ERROR immediately.
int readLogEntryByNumber(BMC_t& bmc, ZEL_entry_t& entry);

// Shares a handle (any owning pointer) between all objects that need it, which are called its users. Create a static
// SharedHandle for them. The first call of open() opens the handle. The handle is closed when the last user is removed.
// All functions are thread-safe.
//
//     static ZMV::SharedHandle<ZMV::BmcHandle> bmc([] {
//         auto handle = ZMV::openBmc(ZMV::BmcPreload::sensors);
//         if (handle)
//             rebuildTables(*handle);
//         return handle;
//     });
//
//     class Adapter { ZMV::SharedHandle<ZMV::BmcHandle>::User _user{bmc}; };
//
//     auto const handle = bmc.open();
//     if (handle)
//         callBmc(BMC_sensor_read, handle.get(), ...);
//
// If the function that opens the handle needs arguments, for example a logger, Context lists their types. Pass these
// arguments to open().
template <class Handle, class... Context>
class SharedHandle {
public:
    // A function that opens the handle and updates everything that depends on the handle. Returns null on failure. It
    // must not use the SharedHandle, whose mutex is locked during the call.
    using OpenFunction = Handle (*)(Context const&...);

    explicit constexpr SharedHandle(OpenFunction openHandle) : _openHandle(openHandle) {}

    // Registers a user. Never waits for a thread that uses the handle. Otherwise, an object manager couldn't load a
    // provider again while a thread of the unloaded provider still waits for the hardware.
    void addUser() { ++_users; }

    // Undoes a call of addUser(). Closes the handle if it has no other users. Does nothing if it has no users.
    void removeUser()
    {
        std::lock_guard const lock(_mutex);
        if (_users > 0 && --_users == 0)
            _handle.reset();
    }

    // Registers a user of the handle as long as this object exists.
    class User {
    public:
        explicit User(SharedHandle& shared) : _shared(shared) { _shared.addUser(); }
        ~User() { _shared.removeUser(); }
        User(User const&) = delete;
        User& operator=(User const&) = delete;

    private:
        SharedHandle& _shared;
    };

    // Gives exclusive access to the handle: as long as this object exists, no other thread can use, open or close the
    // handle. If the handle is closed, get() returns null.
    class LockedHandle {
    public:
        typename Handle::pointer get() const { return _handle; }
        typename Handle::pointer operator->() const { return _handle; }
        explicit operator bool() const { return _handle != nullptr; }

    private:
        friend class SharedHandle;
        LockedHandle(std::unique_lock<std::mutex> lock, typename Handle::pointer handle)
            : _lock(std::move(lock)), _handle(handle)
        {
        }

        std::unique_lock<std::mutex> _lock;
        typename Handle::pointer _handle;
    };

    // Locks the handle, but doesn't open it.
    LockedHandle lock()
    {
        std::unique_lock lock(_mutex);
        return LockedHandle(std::move(lock), _handle.get());
    }

    // Opens the handle if it is closed, and locks it. Call this only while you are registered as a user.
    LockedHandle open(Context const&... context)
    {
        std::unique_lock lock(_mutex);
        if (!_handle)
            _handle = _openHandle(context...);
        return LockedHandle(std::move(lock), _handle.get());
    }

private:
    OpenFunction const _openHandle;
    std::mutex _mutex; // protects _handle
    Handle _handle;
    std::atomic<unsigned> _users = 0; // is only decreased while _mutex is locked
};

} // namespace ZMV
