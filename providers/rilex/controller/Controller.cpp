#include "Controller.h"

#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

physloc_t locationOf(RilexState const& state)
{
    return getValue(*state.data.lastKnown(), &RilexControllerData::getPhysloc).value_or(BMC_physloc_NULL);
}

std::string locationIdOf(RilexState const& state, int index)
{
    auto const location = locationOf(state);
    auto const id = ZMVPhysloc::physlocToUniqueID("", location, index);
    auto const* const kind = ZMVPhysloc::getKind(location) == ZMVPhysloc::inSlot ? "PCISLOT-"
                             : location == BMC_physloc_NULL                      ? "EXTERNAL-"
                                                                                 : "EMBEDDED-";
    return kind + id.substr(id.rfind(':') + 1);
}

std::string serialNumberOf(RilexState const& state)
{
    return getValue(*state.data.lastKnown(), &RilexControllerData::getControllerSerialNumber).value_or("");
}

std::string uniqueIdOf(RilexState const& state, int index)
{
    auto const serialNumber = serialNumberOf(state);
    return serialNumber.empty() ? locationIdOf(state, index) : serialNumber;
}

} // namespace

Controller::Controller(int number, RilexController& device)
    : index(number), hardware(device), state(hardware.current()), uniqueId(uniqueIdOf(*state, index))
{
}

std::string Controller::serialNumber() const
{
    return serialNumberOf(*state);
}

bool Controller::hasNewName() const
{
    auto const newest = serialNumberOf(*hardware.current());
    return !newest.empty() && !newest.starts_with("NoSerialNum") && newest != uniqueId;
}

physloc_t Controller::location() const
{
    return locationOf(*state);
}

bool Controller::isInSlot() const
{
    return ZMVPhysloc::getKind(location()) == ZMVPhysloc::inSlot;
}

std::string Controller::locationId() const
{
    return locationIdOf(*state, index);
}

std::string Controller::portId(std::string const& port) const
{
    return serialNumber() + ':' + port;
}

std::string Controller::name(char const* atUnknownPlace) const
{
    auto const kind = ZMVPhysloc::getKind(location());
    auto const* const prefix = kind == ZMVPhysloc::inSlot     ? "Rilex in "
                               : kind == ZMVPhysloc::external ? atUnknownPlace
                                                              : "Rilex ";
    return prefix + ZMVPhysloc::physlocToHWLocation(location());
}

ElementStatus Controller::status(std::string const& subject) const
{
    switch (getValue(data(), &RilexControllerData::getControllerOperationalStatus)
                .value_or(controllerOperationalStatusEnum::unknown)) {
    case controllerOperationalStatusEnum::ok: return {operationalStatus::ok, subject + " is operating properly"};
    case controllerOperationalStatusEnum::degraded: return {operationalStatus::degraded, subject + " Degraded"};
    case controllerOperationalStatusEnum::error: return {operationalStatus::error, subject + " Failed"};
    default: return {operationalStatus::unknown, subject + " Unknown"};
    }
}

} // namespace ZMV
