#include "ZMV_VZArraySystem.h"

namespace ZMV {

namespace {

using enum operationalStatus;

ElementStatus const allWell = {ok, "Array is operating properly"};
ElementStatus const unclear = {unknown, "Array status is Unknown"};

ElementStatus statusOf(RilexControllerData const& controller)
{
    using Status = controllerOperationalStatusEnum;
    auto const status = getValue(controller, &RilexControllerData::getControllerOperationalStatus);
    if (status == Status::degraded)
        return {degraded, "Controller Non-Failure Problem"};
    if (status == Status::ok || status == Status::removed)
        return allWell;
    return {error, "Controller Failure"};
}

ElementStatus statusOf(RilexLogicalDisk const& volume)
{
    auto const status = volume.getStatus();
    if (status == RilexLogicalDiskStatusEnum::failed)
        return {error, "Logical Drive Failure"};
    if (status > RilexLogicalDiskStatusEnum::failed)
        return {degraded, "Logical Drive Non-Failure Problem"};
    return status == RilexLogicalDiskStatusEnum::ok ? allWell : unclear;
}

ElementStatus statusOf(RilexEnclosure const& enclosure)
{
    switch (enclosure.getOverallStatus()) {
    case EnclosureStatusTypeEnum::ok: return allWell;
    case EnclosureStatusTypeEnum::error: return {error, "Storage Enclosure Failure"};
    default: return {degraded, "Storage Enclosure Non-Failure Problem"};
    }
}

// The volumes tell what a failed drive means for the array.
ElementStatus statusOf(RilexPhysicalDisk const& drive)
{
    auto const status = drive.getStatus();
    bool const isWell = status == RilexPhysicalDiskStatusEnum::ok || status == RilexPhysicalDiskStatusEnum::rebuilding;
    return isWell ? allWell : ElementStatus{degraded, "Physical Drive Non-Failure Problem"};
}

// The last failure gives its name, of other problems the first of the worst kind.
ElementStatus worst(ElementStatus const& soFar, ElementStatus const& next)
{
    return next.status == error || getWorseStatus(soFar.status, next.status) != soFar.status ? next : soFar;
}

bool isWhole(RilexState const& state)
{
    return state.data.isKnown() && state.volumes.isKnown() && state.enclosures.isKnown() && state.drives.isKnown();
}

ElementStatus statusOf(RilexState const& state)
{
    auto status = isWhole(state) ? allWell : unclear;
    if (state.data.isKnown())
        status = worst(status, statusOf(*state.data.lastKnown()));
    auto const add = [&](auto const& devices) {
        if (devices.isKnown())
            for (auto const& device : *devices.lastKnown())
                status = worst(status, statusOf(device));
    };
    add(state.volumes);
    add(state.enclosures);
    add(state.drives);
    return status;
}

} // namespace

ZMV_VZArraySystem::ZMV_VZArraySystem(Publisher const& publisher, Controller const& controller)
    : NamedElement(publisher, arraySystemClass, controller.uniqueId), _controller(controller), _status(allWell)
{
}

void ZMV_VZArraySystem::manageDynamic(Pass&)
{
    auto const now = statusOf(*_controller.state);
    if (now.status == _status.status)
        return; // with another cause it keeps its text
    _logger.info("Array System status changed. Old: %d New %d", static_cast<int>(_status.status),
                 static_cast<int>(now.status));
    _status = now;
}

bool ZMV_VZArraySystem::isToldWhole() const
{
    return isWhole(*_controller.state);
}

int ZMV_VZArraySystem::identify(unsigned tenthsOfSeconds) const
{
    return _controller.hardware.identifyAllPhysicalDisks(tenthsOfSeconds);
}

void ZMV_VZArraySystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t storage = 3, blockServer = 15;
    instance.addProperty("ElementName", _controller.nameOrExternal());
    instance.addProperty("NameFormat", "Other");
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({_controller.uniqueId}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    addHealthAndOperationalStatus(instance, _status);
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({storage, blockServer}));
}

} // namespace ZMV
