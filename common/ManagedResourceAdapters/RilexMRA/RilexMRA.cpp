#include "RilexMRA.h"

#include "MRAProtocol.h"
#include "ZMVPhysloc.h"
#include "jqbmic.h"

#include <utility>

namespace {

constexpr int pciLists = 1; // all that the places of the controllers need

// The controllers that the adapter can tell of.
constexpr RilexBoard boards[] = {
    {1, "RX1", "JQ", controllerTypeEnum::SAS, 2, 0, false},
    {2, "RX2", "JQ", controllerTypeEnum::SAS, 2, 1, true},
    {3, "RX3", "JQ", controllerTypeEnum::SATA, 1, 0, false},
    {4, "RX4", "JQ", controllerTypeEnum::parallelSCSI, 0, 0, false},
};

} // namespace

InternalRilexControllerMRA::InternalRilexControllerMRA(Logger const& logger)
    : _logger(makeClassLogger(logger, "InternalRilexControllerMRA")),
      _broker([this](pcidev_t const& controller) { noteEvent(controller); })
{
    ZMV::ZMVPhysloc::init(pciLists);
}

InternalRilexControllerMRA::~InternalRilexControllerMRA()
{
    ZMV::ZMVPhysloc::close(pciLists);
}

RilexController* InternalRilexControllerMRA::getFirstData()
{
    if (!isComplete())
        discover();
    if (!_controllers.empty() && !_reader.joinable())
        startReader();
    return _controllers.empty() ? nullptr : _controllers.front().get();
}

RilexController* InternalRilexControllerMRA::getNextData(RilexController const* previous)
{
    auto const found = std::ranges::find(_controllers, previous, &std::unique_ptr<RilexController>::get);
    return _controllers.end() - found <= 1 ? nullptr : found[1].get();
}

bool InternalRilexControllerMRA::isComplete() const
{
    return _found.lastKnown().has_value();
}

void InternalRilexControllerMRA::discover()
{
    if (_found.update(bmic_find_controllers()))
        _logger.error("The controllers can't be looked for");
    for (auto const& [boardId, address] : lastOf(_found)) {
        auto const* const board = std::ranges::find(boards, boardId, &RilexBoard::boardId);
        if (board != std::end(boards))
            _controllers.push_back(std::make_unique<RilexController>(_logger, *board, address, _serialNumbers));
    }
}

void InternalRilexControllerMRA::startReader()
{
    std::lock_guard const lock(_mutex); // or an event would wake nobody
    auto watch = std::make_unique<host::IntervalTimer>();
    _reader = std::jthread([this, &own = *watch](std::stop_token const& stop) { keepCurrent(own, stop); });
    _watch = std::move(watch);
    if (!_events.empty())
        _watch->wake();
}

void InternalRilexControllerMRA::keepCurrent(host::IntervalTimer& watch, std::stop_token const& stop)
{
    constexpr std::chrono::seconds interval(30);
    auto next = host::getMonotonicSeconds() + interval;
    while (watch.sleep(next - host::getMonotonicSeconds(), stop)) {
        auto changed = takeEvents();
        if (host::getMonotonicSeconds() >= next)
            changed.clear(); // all are read
        refresh(changed);
        if (changed.empty())
            next = host::getMonotonicSeconds() + interval;
    }
}

void InternalRilexControllerMRA::refresh(Addresses const& changed)
{
    for (auto const& controller : _controllers)
        if (changed.empty() || controller->needsRefresh() || std::ranges::count(changed, controller->address()) > 0)
            controller->refresh();
}

void InternalRilexControllerMRA::noteEvent(pcidev_t const& controller)
{
    std::lock_guard const lock(_mutex);
    if (std::ranges::count(_events, controller) == 0)
        _events.push_back(controller);
    if (_watch)
        _watch->wake();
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
