#pragma once

#include "CmpiStatus.h"
#include "Controller.h"

#include <optional>

namespace ZMV {

// What hangs on a controller (a drive, a volume, an enclosure) as all instances of it see it. Its state is unknown
// while the controller doesn't tell it.
template <class Record, PolledValue<std::vector<Record>> RilexState::*records>
class Device {
public:
    Device(Controller const& itsController, Record const& record) : controller(itsController), first(record) {}

    Controller const& controller;
    Record const first; // as it was when it came: what identifiers are made of

    // As requests are told of it.
    Record now() const
    {
        if (auto const record = findIn(*controller.state))
            return *record;
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, "the controller has no such device");
    }

    // As the controller tells of it without waiting for a pass; nothing when it is gone.
    std::optional<Record> newest() const { return findIn(*controller.hardware.current()); }

    bool isStateKnown() const { return (*controller.state.*records).isKnown(); }

private:
    std::optional<Record> findIn(RilexState const& state) const
    {
        auto const* const record = findRecord(lastOf(state.*records), first.identity());
        if (!record)
            return std::nullopt;
        return (state.*records).isKnown() ? *record : record->silent();
    }
};

} // namespace ZMV
