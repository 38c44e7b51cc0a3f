#pragma once

#include "Logger.h"
#include "RilexControllerData.h"
#include "RilexEnclosure.h"
#include "RilexLicense.h"
#include "RilexLogicalDisk.h"

#include <memory>
#include <mutex>
#include <optional>

// All that a controller told at one moment. It never changes: the next refresh makes a new one.
struct RilexState {
    RilexControllerData data;
    std::vector<RilexPhysicalDisk> drives;
    std::vector<RilexLogicalDisk> volumes;
    std::vector<RilexEnclosure> enclosures;
    std::optional<std::vector<RilexLicense>> licenses; // nothing while they can't be read
};

// A controller that the server was found to have. Every operation may be called from any thread.
class RilexController {
public:
    RilexController(Logger const& logger, RilexBoard const& board, pcidev_t const& address);

    // The newest state. Null until the controller could be read once; the getters below need one.
    std::shared_ptr<RilexState const> current() const;

    RilexControllerData getVZData() const { return current()->data; }
    std::vector<RilexPhysicalDisk> getAllPhysicalDisks() const { return current()->drives; }
    std::vector<RilexLogicalDisk> getAllLogicalDisks() const { return current()->volumes; }
    std::vector<RilexEnclosure> getAllEnclosures() const { return current()->enclosures; }
    std::vector<RilexLicense> getAllLicenseKey() const
    {
        return current()->licenses.value_or(std::vector<RilexLicense>());
    }
    bool getSupportsTallowCarrierAuthentication() const { return _board.authenticatesCarriers; }

    // These drives blink for tenths of a second, the controller's others stop. 0, or -1 when it refuses.
    int identifyPhysicalDisks(std::vector<RilexPhysicalDisk> const& drives, unsigned duration);
    int identifyAllPhysicalDisks(unsigned duration) { return identifyPhysicalDisks(current()->drives, duration); }

    // For the adapter, from one thread: reads anew, or notes that the controller has gone.
    void refresh();
    void markRemoved();
    bool needsRefresh() const { return _failed; } // the last one failed, and left the state as it was
    pcidev_t const& address() const { return _address; }

private:
    void publish(RilexState state);

    Logger const _logger;
    RilexBoard const& _board;
    pcidev_t const _address;
    bool _failed = false;
    mutable std::mutex _mutex;
    std::shared_ptr<RilexState const> _state;
    std::mutex _blinking;
};
