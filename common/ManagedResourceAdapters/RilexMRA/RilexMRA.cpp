#include "RilexMRA.h"

#include "MRAProtocol.h"
#include "ZMVPhysloc.h"
#include "jqbmic.h"

#include <utility>

namespace {

// Flag for ZMVPhysloc::init(). The adapter only needs the lists of PCI devices, to find out where the controllers are.
constexpr int pciDeviceLists = 1;

// The supported controller models. The adapter ignores controllers with other board ids.
constexpr RilexBoard supportedBoards[] = {
    {1, "RX1", "JQ", controllerTypeEnum::SAS, 2, 0, false},
    {2, "RX2", "JQ", controllerTypeEnum::SAS, 2, 1, true},
    {3, "RX3", "JQ", controllerTypeEnum::SATA, 1, 0, false},
    {4, "RX4", "JQ", controllerTypeEnum::parallelSCSI, 0, 0, false},
};

} // namespace

InternalRilexControllerMRA::InternalRilexControllerMRA(Logger const& logger)
    : _logger(makeClassLogger(logger, "InternalRilexControllerMRA"))
{
    ZMV::ZMVPhysloc::init(pciDeviceLists);
}

InternalRilexControllerMRA::~InternalRilexControllerMRA()
{
    ZMV::ZMVPhysloc::close(pciDeviceLists);
}

RilexController* InternalRilexControllerMRA::getFirstData()
{
    if (!_eventBroker)
        _eventBroker.emplace([this](pcidev_t const& controller) { addEvent(controller); });
    if (!isComplete())
        findControllers();
    if (!_controllers.empty() && !_reader.joinable())
        startReader();
    return _controllers.empty() ? nullptr : _controllers.front().get();
}

RilexController* InternalRilexControllerMRA::getNextData(RilexController const* previous)
{
    auto const position = std::ranges::find(_controllers, previous, &std::unique_ptr<RilexController>::get);
    return _controllers.end() - position <= 1 ? nullptr : position[1].get();
}

bool InternalRilexControllerMRA::isComplete() const
{
    return _foundBoards.lastKnown().has_value();
}

void InternalRilexControllerMRA::findControllers()
{
    if (_foundBoards.update(bmic_find_controllers()))
        _logger.error("the search for RAID controllers has failed");
    for (auto const& [boardId, address] : getLastKnownRecords(_foundBoards)) {
        auto const* const board = std::ranges::find(supportedBoards, boardId, &RilexBoard::boardId);
        if (board != std::end(supportedBoards))
            _controllers.push_back(std::make_unique<RilexController>(_logger, *board, address, _serialNumberOwners));
    }
}

void InternalRilexControllerMRA::startReader()
{
    // Hold the lock until _timer is set, so that addEvent() has to wait. Otherwise, an event that arrives before _timer
    // is set might not wake the new thread.
    std::lock_guard const lock(_mutex);
    auto timer = std::make_unique<host::IntervalTimer>();
    _reader =
        std::jthread([this, &newTimer = *timer](std::stop_token const& stop) { refreshRegularly(newTimer, stop); });
    _timer = std::move(timer);
    if (!_events.empty())
        _timer->wake();
}

void InternalRilexControllerMRA::refreshRegularly(host::IntervalTimer& timer, std::stop_token const& stop)
{
    constexpr std::chrono::seconds refreshInterval(30);
    auto nextRefresh = host::getMonotonicSeconds() + refreshInterval;
    while (timer.sleep(nextRefresh - host::getMonotonicSeconds(), stop)) {
        auto const changedControllers = takeEvents();
        // If there is no event, the thread has usually woken because the interval has passed. Also check the time.
        // Otherwise, frequent events from one controller could prevent the thread from reading the others.
        if (changedControllers.empty() || host::getMonotonicSeconds() >= nextRefresh) {
            refreshAllControllers();
            nextRefresh = host::getMonotonicSeconds() + refreshInterval;
        } else {
            refreshChangedControllers(changedControllers);
        }
    }
}

void InternalRilexControllerMRA::refreshAllControllers()
{
    for (auto const& controller : _controllers)
        controller->refresh();
}

void InternalRilexControllerMRA::refreshChangedControllers(Addresses const& changedControllers)
{
    for (auto const& controller : _controllers)
        if (controller->needsRefresh() || std::ranges::count(changedControllers, controller->getAddress()) > 0)
            controller->refresh();
}

void InternalRilexControllerMRA::addEvent(pcidev_t const& controller)
{
    std::lock_guard const lock(_mutex);
    if (std::ranges::count(_events, controller) == 0)
        _events.push_back(controller);
    if (_timer)
        _timer->wake();
}

InternalRilexControllerMRA::Addresses InternalRilexControllerMRA::takeEvents()
{
    std::lock_guard const lock(_mutex);
    return std::exchange(_events, {});
}

InternalRilexControllerMRA* internalRilexControllerMRAFactory(Logger const& logger)
{
    return new InternalRilexControllerMRA(logger);
}
