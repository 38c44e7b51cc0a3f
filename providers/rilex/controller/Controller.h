#pragma once

#include "Properties.h"
#include "RilexController.h"

#include <memory>
#include <string>

namespace ZMV {

// A controller as all of its instances see it.
class Controller {
public:
    // The hardware has told of itself before.
    Controller(int index, RilexController& hardware);

    int const index; // from 1, in the order in which the controllers were found
    RilexController& hardware;
    // What requests are told: the newest state when the last pass looked. Changes under their lock only.
    std::shared_ptr<RilexState const> state;

    // Its states are unknown while it doesn't tell them.
    RilexControllerData data() const
    {
        return state->data.isKnown() ? *state->data.lastKnown() : state->data.lastKnown()->silent();
    }
    std::string serialNumber() const;
    physloc_t location() const;
    bool isInSlot() const;

    // The name of its array system: its serial number, or its place when that is blank.
    std::string const uniqueId;
    bool hasNewName() const;                           // it tells another serial number by now
    std::string locationId() const;                    // "PCISLOT-3"
    std::string portId(std::string const& port) const; // "P123ABC:1I", also when the serial number is blank: ":1I"

    // "Rilex in Slot=3". Some classes say of an unknown place that it is external.
    std::string name() const { return name("Rilex "); }
    std::string nameOrExternal() const { return name("Rilex External "); }

    // Of the controller alone; the text begins with the name of the part that an instance stands for.
    ElementStatus status(std::string const& subject) const;

private:
    std::string name(char const* atUnknownPlace) const;
};

} // namespace ZMV
