/*
 * Computes one health status for a controller together with its volumes, enclosures and drives.
 * Overloads of getArrayStatusCausedBy() translate the state of each part, and getArrayStatus()
 * keeps the worst result. manageDynamic() stores that result in _status, and addProperties() shows
 * the stored value without computing it again.
 */
#include "ZMV_VZArraySystem.h"

namespace ZMV {

namespace {

using enum operationalStatus;

ElementStatus const arrayOk = {ok, "Array is operating properly"};
ElementStatus const arrayUnknown = {unknown, "Array status is Unknown"};

// A removed controller counts as ok. Any value other than ok, removed and degraded ends as an
// error, and so does a missing one, because an empty optional equals none of them.
ElementStatus getArrayStatusCausedBy(RilexControllerData const& controller)
{
    using Status = controllerOperationalStatusEnum;
    auto const status = getValue(controller, &RilexControllerData::getControllerOperationalStatus);
    if (status == Status::degraded)
        return {degraded, "Controller Non-Failure Problem"};
    if (status == Status::ok || status == Status::removed)
        return arrayOk;
    return {error, "Controller Failure"};
}

// Depends on the order of the enumerators: values after `failed` mean degraded, and values before
// it mean unknown, except `ok`. A new enumerator changes the result according to its position.
ElementStatus getArrayStatusCausedBy(RilexLogicalDisk const& volume)
{
    auto const status = volume.getStatus();
    if (status == RilexLogicalDiskStatusEnum::failed)
        return {error, "Logical Drive Failure"};
    if (status > RilexLogicalDiskStatusEnum::failed)
        return {degraded, "Logical Drive Non-Failure Problem"};
    return status == RilexLogicalDiskStatusEnum::ok ? arrayOk : arrayUnknown;
}

ElementStatus getArrayStatusCausedBy(RilexEnclosure const& enclosure)
{
    switch (enclosure.getOverallStatus()) {
    case EnclosureStatusTypeEnum::ok: return arrayOk;
    case EnclosureStatusTypeEnum::error: return {error, "Storage Enclosure Failure"};
    default: return {degraded, "Storage Enclosure Non-Failure Problem"};
    }
}

// For a failed drive, returns "degraded" instead of "error". If a volume has failed because of the drive, the status
// "error" is returned by getArrayStatusCausedBy(RilexLogicalDisk const&).
ElementStatus getArrayStatusCausedBy(RilexPhysicalDisk const& drive)
{
    // A drive that is being rebuilt counts as ok here.
    auto const status = drive.getStatus();
    bool const isOk = status == RilexPhysicalDiskStatusEnum::ok || status == RilexPhysicalDiskStatusEnum::rebuilding;
    return isOk ? arrayOk : ElementStatus{degraded, "Physical Drive Non-Failure Problem"};
}

// Returns the worse of two statuses, together with its text. If both are equally bad, returns `next` for errors, and
// `worstSoFar` for all other statuses.
ElementStatus getWorseArrayStatus(ElementStatus const& worstSoFar, ElementStatus const& next)
{
    return next.status == error || getWorseStatus(worstSoFar.status, next.status) != worstSoFar.status ? next
                                                                                                       : worstSoFar;
}

bool isCompletelyKnown(RilexState const& state)
{
    return state.data.isKnown() && state.volumes.isKnown() && state.enclosures.isKnown() && state.drives.isKnown();
}

ElementStatus getArrayStatus(RilexState const& state)
{
    // If any part couldn't be read, the calculation starts from unknown and not from ok. The parts
    // that are known are still included below, so a failure among them is reported.
    auto status = isCompletelyKnown(state) ? arrayOk : arrayUnknown;
    if (state.data.isKnown())
        status = getWorseArrayStatus(status, getArrayStatusCausedBy(*state.data.lastKnown()));
    // Skips a list that isn't currently known, although older records may exist, so outdated
    // device states don't affect the result.
    auto const includeDevices = [&](auto const& devices) {
        if (devices.isKnown())
            for (auto const& device : *devices.lastKnown())
                status = getWorseArrayStatus(status, getArrayStatusCausedBy(device));
    };
    // The order decides the text: among errors the last one wins, so an enclosure failure replaces
    // "Logical Drive Failure". Among equal statuses that aren't errors, the first one stays.
    includeDevices(state.volumes);
    includeDevices(state.enclosures);
    includeDevices(state.drives);
    return status;
}

} // namespace

// The status starts as ok, and remains so until manageDynamic() finds a different one.
ZMV_VZArraySystem::ZMV_VZArraySystem(Publisher const& publisher, Controller const& controller)
    : NamedElement(publisher, arraySystemClass, controller.uniqueId), _controller(controller), _status(arrayOk)
{
}

// Reads publishedState, so the status follows a change only after that state has been replaced.
void ZMV_VZArraySystem::manageDynamic(Pass&)
{
    auto const newStatus = getArrayStatus(*_controller.publishedState);
    // Keep the old text as long as the status is the same, even if the reason for the status has changed.
    if (newStatus.status == _status.status)
        return;
    _logger.info("Array System status changed. Old: %d New %d", static_cast<int>(_status.status),
                 static_cast<int>(newStatus.status));
    _status = newStatus;
}

bool ZMV_VZArraySystem::isStateCompletelyKnown() const
{
    return isCompletelyKnown(*_controller.publishedState);
}

// Takes the drives from the hardware object, not from publishedState, so the list doesn't depend
// on the last published pass.
Identifiable::Drives ZMV_VZArraySystem::getDrives() const
{
    return {_controller.hardware, _controller.hardware.getAllPhysicalDisks()};
}

void ZMV_VZArraySystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t storage = 3, blockServer = 15;
    instance.addProperty("ElementName", _controller.getNameAssumingExternal());
    instance.addProperty("NameFormat", "Other");
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({_controller.uniqueId}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    addHealthAndOperationalStatus(instance, _status);
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({storage, blockServer}));
}

} // namespace ZMV
