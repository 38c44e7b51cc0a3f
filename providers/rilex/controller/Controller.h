#pragma once

#include "Properties.h"
#include "RilexController.h"

#include <memory>
#include <string>

namespace ZMV {

// A RAID controller. All CIM instances that describe this controller share the object.
class Controller {
public:
    // Requires that the controller has been read successfully before.
    Controller(int index, RilexController& hardware);

    int const index; // starting from 1, in the order in which the adapter lists the controllers
    RilexController& hardware;
    // The state that clients see: the newest one at the time of the last pass. Protected by the mutex of the provider.
    std::shared_ptr<RilexState const> publishedState;

    // Returns the controller's data as of the last pass. If the controller has stopped responding, the status values in
    // this data are unknown.
    RilexControllerData getData() const
    {
        return publishedState->data.isKnown() ? *publishedState->data.lastKnown()
                                              : publishedState->data.lastKnown()->copyWithUnknownStatus();
    }
    // Returns "NoSerialNum" and the PCI address if the controller reports no serial number.
    std::string getSerialNumber() const;
    physloc_t getLocation() const;
    bool isInSlot() const;

    // The name of the array system, which is part of many keys: the serial number, or the ID of the location if the
    // serial number is blank.
    std::string const uniqueId;
    // Returns true if the controller now reports a serial number that is different from uniqueId.
    bool hasNewSerialNumber() const;
    std::string getLocationId() const; // for example, "PCISLOT-3"
    // Returns, for example, "P123ABC:1I", or ":1I" if the serial number is blank.
    std::string makePortId(std::string const& port) const;

    // Returns, for example, "Rilex in Slot=3".
    std::string getName() const { return getName("Rilex "); }
    // Like getName(), but if the location is unknown, the name begins with "Rilex External".
    std::string getNameAssumingExternal() const { return getName("Rilex External "); }

    // Returns the status of the controller itself, without its devices. The text begins with `partName`, the name of
    // the part that a CIM instance describes, such as "Port controller".
    ElementStatus getStatus(std::string const& partName) const;

private:
    std::string getName(char const* prefixForUnknownLocation) const;
};

} // namespace ZMV
