#pragma once

#include "CmpiStatus.h"
#include "Controller.h"

#include <optional>

namespace ZMV {

// A drive, a volume or an enclosure of a RAID controller. All CIM instances that describe the same device share one
// Device object.
//
// If the controller doesn't respond, the functions return the last known data of the device, but with an unknown
// status.
template <class Record, PolledValue<std::vector<Record>> RilexState::*records>
class Device {
public:
    Device(Controller const& parentController, Record const& record)
        : controller(parentController), initialRecord(record)
    {
    }

    Controller const& controller;
    // The device's data at the time when the device was published. The IDs of the CIM instances are derived from this
    // data, because the IDs must not change later.
    Record const initialRecord;

    // Returns the device's data as of the last pass. Throws a CmpiStatus if the controller no longer lists the device.
    Record getRecord() const
    {
        if (auto const record = findLastKnownRecord(*controller.publishedState))
            return *record;
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, "the controller has no such device");
    }

    // Returns the device's newest data, without waiting for the next pass. Returns std::nullopt if the controller no
    // longer lists the device.
    std::optional<Record> findNewestRecord() const { return findLastKnownRecord(*controller.hardware.getState()); }

    bool isStatusKnown() const { return (*controller.publishedState.*records).isKnown(); }

private:
    // Returns the data that `state` contains for the device, or std::nullopt if it contains none. If the status in this
    // data is out of date, the returned status is unknown.
    std::optional<Record> findLastKnownRecord(RilexState const& state) const
    {
        auto const* const record = findRecord(getLastKnownRecords(state.*records), initialRecord.getIdentity());
        if (!record)
            return std::nullopt;
        return (state.*records).isKnown() ? *record : record->copyWithUnknownStatus();
    }
};

} // namespace ZMV
