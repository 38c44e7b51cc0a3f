#pragma once

#include "CmpiStatus.h"
#include "Controller.h"

#include <optional>

namespace ZMV {

// A drive, a volume or an enclosure of a RAID controller. All CIM instances that describe this device share the object.
// The functions return std::nullopt or throw if the controller no longer lists the device. While the controller doesn't
// respond, they return the last known data with an unknown status.
template <class Record, PolledValue<std::vector<Record>> RilexState::*records>
class Device {
public:
    Device(Controller const& parentController, Record const& record)
        : controller(parentController), initialRecord(record)
    {
    }

    Controller const& controller;
    // The device's data at the time when it was published. The IDs of its CIM instances are made of this data, because
    // they must not change.
    Record const initialRecord;

    // Returns the device's data as of the last pass, or throws a CmpiStatus.
    Record getRecord() const
    {
        if (auto const record = findIn(*controller.publishedState))
            return *record;
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, "the controller has no such device");
    }

    // Returns the device's newest data, even if there hasn't been a pass since it was read.
    std::optional<Record> findNewestRecord() const { return findIn(*controller.hardware.current()); }

    bool isStatusKnown() const { return (*controller.publishedState.*records).isKnown(); }

private:
    std::optional<Record> findIn(RilexState const& state) const
    {
        auto const* const record = findRecord(getLastKnownRecords(state.*records), initialRecord.getIdentity());
        if (!record)
            return std::nullopt;
        return (state.*records).isKnown() ? *record : record->copyWithUnknownStatus();
    }
};

} // namespace ZMV
