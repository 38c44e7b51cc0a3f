/*
 * Derives a controller's identity, location, names and status from its state. The helpers take a
 * RilexState and not a Controller, so that the constructor can use them before the object is
 * complete, and so that hasNewSerialNumber() can apply them to the newest state. The other methods
 * read publishedState, so what they return changes only when a pass replaces it.
 */
#include "Controller.h"

#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

// Dereferences lastKnown() without a check, which is why the data must have been read once before.
physloc_t extractLocation(RilexState const& state)
{
    return getValue(*state.data.lastKnown(), &RilexControllerData::getPhysloc).value_or(BMC_physloc_NULL);
}

// Keeps only the text after the last colon, so an id that ends in ":3" gives "PCISLOT-3" for a
// slot. Without a colon, rfind() returns npos, npos + 1 wraps to 0, and the whole id is kept. The
// unknown location is compared directly because getKind() would report it as external.
std::string makeLocationId(RilexState const& state, int index)
{
    auto const location = extractLocation(state);
    auto const id = ZMVPhysloc::physlocToUniqueID("", location, index);
    auto const* const prefix = ZMVPhysloc::getKind(location) == ZMVPhysloc::inSlot ? "PCISLOT-"
                               : location == BMC_physloc_NULL                      ? "EXTERNAL-"
                                                                                   : "EMBEDDED-";
    return prefix + id.substr(id.rfind(':') + 1);
}

std::string extractSerialNumber(RilexState const& state)
{
    return getValue(*state.data.lastKnown(), &RilexControllerData::getControllerSerialNumber).value_or("");
}

std::string makeUniqueId(RilexState const& state, int index)
{
    auto const serialNumber = extractSerialNumber(state);
    return serialNumber.empty() ? makeLocationId(state, index) : serialNumber;
}

} // namespace

// The members are initialized in the order of their declaration. uniqueId must stay last, since it
// is computed from publishedState and index.
Controller::Controller(int number, RilexController& adapterController)
    : index(number),
      hardware(adapterController),
      publishedState(hardware.getState()),
      uniqueId(makeUniqueId(*publishedState, index))
{
}

std::string Controller::getSerialNumber() const
{
    return extractSerialNumber(*publishedState);
}

bool Controller::hasNewSerialNumber() const
{
    // Asks the hardware for its newest state, because publishedState may still hold the old
    // number. If uniqueId is "PCISLOT-3" and the controller now reports "P123ABC", the result is
    // true.
    auto const newest = extractSerialNumber(*hardware.getState());
    return !newest.empty() && !newest.starts_with("NoSerialNum") && newest != uniqueId;
}

physloc_t Controller::getLocation() const
{
    return extractLocation(*publishedState);
}

bool Controller::isInSlot() const
{
    return ZMVPhysloc::getKind(getLocation()) == ZMVPhysloc::inSlot;
}

std::string Controller::getLocationId() const
{
    return makeLocationId(*publishedState, index);
}

std::string Controller::makePortId(std::string const& port) const
{
    return getSerialNumber() + ':' + port;
}

std::string Controller::makeName(char const* prefixIfLocationUnknown) const
{
    auto const kind = ZMVPhysloc::getKind(getLocation());
    // For an unknown location, getKind() returns `external`.
    auto const* const prefix = kind == ZMVPhysloc::inSlot     ? "Rilex in "
                               : kind == ZMVPhysloc::external ? prefixIfLocationUnknown
                                                              : "Rilex ";
    // The prefix ends with a space, so "Rilex in " and "Slot=3" give "Rilex in Slot=3".
    return prefix + ZMVPhysloc::physlocToHWLocation(getLocation());
}

ElementStatus Controller::getStatus(std::string const& partName) const
{
    // A controller that has stopped responding ends in the default case, because getData() makes
    // its status values unknown.
    switch (getValue(getData(), &RilexControllerData::getControllerOperationalStatus)
                .value_or(controllerOperationalStatusEnum::unknown)) {
    case controllerOperationalStatusEnum::ok: return {operationalStatus::ok, partName + " is operating properly"};
    case controllerOperationalStatusEnum::degraded: return {operationalStatus::degraded, partName + " Degraded"};
    case controllerOperationalStatusEnum::error: return {operationalStatus::error, partName + " Failed"};
    default: return {operationalStatus::unknown, partName + " Unknown"};
    }
}

} // namespace ZMV
