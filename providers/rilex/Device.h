#pragma once

#include "CmpiStatus.h"
#include "Controller.h"

#include <optional>

namespace ZMV {

// What hangs on a controller (a drive, a volume, an enclosure) as all instances of it see it.
template <class Record, std::vector<Record> RilexState::*records>
class Device {
public:
    Device(Controller const& itsController, Record const& record) : controller(itsController), first(record) {}

    Controller const& controller;
    Record const first; // as it was when it came: what identifiers are made of

    // As requests are told of it.
    Record const& now() const
    {
        if (auto const* const record = findRecord(*controller.state.*records, first.identity()))
            return *record;
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, "the controller has no such device");
    }

    // As the controller tells of it without waiting for a pass; nothing when it is gone.
    std::optional<Record> newest() const
    {
        auto const state = controller.hardware.current();
        auto const* const record = findRecord((*state).*records, first.identity());
        return record ? std::optional(*record) : std::nullopt;
    }
};

} // namespace ZMV
