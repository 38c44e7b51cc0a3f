// How the libraries of the system hold a BMC handle, owned by one object or shared by all users of a library, and how
// they ask the BMC.
#pragma once

#include "Logger.h"
#include "orbmc.h"

#include <functional>
#include <memory>
#include <mutex>
#include <type_traits>

namespace ZMV {

struct CloseBmc {
    void operator()(BMC_t* bmc) const
    {
        BMC_close(bmc);
        delete bmc;
    }
};

// An open handle that is closed with its owner, or null.
using BmcHandle = std::unique_ptr<BMC_t, CloseBmc>;

// The lists that are read when the BMC is opened, which takes its time. A handle with the firmware and the network
// interfaces gives no access to the event log and the variables.
enum class BmcLists { none = 97, sensors = 98, firmwareAndNics = 2 };

// Null when the BMC can't be opened; a logger is told why.
BmcHandle openBmc(BmcLists lists = BmcLists::none, Logger const* logger = nullptr);

// What a function of the BMC answers; BMC_ERROR at once while the BMC hangs. All that is read is asked this way. What
// shall be written is always tried.
//
//     askBmc(BMC_sensor_read, handle.get(), &sensor, &reading)
int askBmc(std::function<int()> const& question);
template <class... Parameters>
int askBmc(int (*function)(BMC_t*, Parameters...), BMC_t* bmc, std::type_identity_t<Parameters>... arguments)
{
    return askBmc([&] { return function(bmc, arguments...); });
}

// The same for an entry of the event log, which may hang while the BMC answers all else.
int readLogEntry(BMC_t& bmc, ZEL_entry_t& entry);

// A handle (any owning pointer) that the users of a library share: a static object of that library. It is opened by the
// first operation that needs it, so that nobody waits for the hardware when a use begins, and closed with the last use.
// Every operation may be called from any thread. What opening needs of the user who causes it (a logger) is named as
// Context and given where it may happen.
//
//     static ZMV::Shared<ZMV::BmcHandle> bmc([] {
//         auto handle = ZMV::openBmc(ZMV::BmcLists::sensors);
//         if (handle)
//             rebuildTables(*handle);
//         return handle;
//     });
//
//     class Adapter { ZMV::Shared<ZMV::BmcHandle>::Use _use{bmc}; };
//
//     auto const handle = bmc.open();
//     if (handle)
//         askBmc(BMC_sensor_read, handle.get(), ...);
template <class Handle, class... Context>
class Shared {
public:
    // Opens the handle and builds what depends on it; null when it can't be had. It runs under the lock.
    using Open = Handle (*)(Context const&...);

    explicit constexpr Shared(Open opening) : _open(opening) {}

    void begin()
    {
        std::lock_guard const lock(_mutex);
        ++_uses;
    }

    // Ends a use; does nothing when there is none.
    void end()
    {
        std::lock_guard const lock(_mutex);
        if (_uses > 0 && --_uses == 0)
            _handle.reset();
    }

    // A use for as long as the object lives.
    class Use {
    public:
        explicit Use(Shared& shared) : _shared(shared) { _shared.begin(); }
        ~Use() { _shared.end(); }
        Use(Use const&) = delete;
        Use& operator=(Use const&) = delete;

    private:
        Shared& _shared;
    };

    // The handle, null while closed, for as long as the object lives: nobody else uses, opens or closes it meanwhile.
    class Locked {
    public:
        typename Handle::pointer get() const { return _handle; }
        typename Handle::pointer operator->() const { return _handle; }
        explicit operator bool() const { return _handle != nullptr; }

    private:
        friend class Shared;
        Locked(std::unique_lock<std::mutex> lock, typename Handle::pointer handle)
            : _lock(std::move(lock)), _handle(handle)
        {
        }

        std::unique_lock<std::mutex> _lock;
        typename Handle::pointer _handle;
    };

    Locked lock()
    {
        std::unique_lock held(_mutex);
        return Locked(std::move(held), _handle.get());
    }

    // For a user: the same, after a try to open a handle that is closed.
    Locked open(Context const&... context)
    {
        std::unique_lock held(_mutex);
        if (!_handle)
            _handle = _open(context...);
        return Locked(std::move(held), _handle.get());
    }

private:
    Open const _open;
    std::mutex _mutex;
    Handle _handle;
    unsigned _uses = 0;
};

} // namespace ZMV
