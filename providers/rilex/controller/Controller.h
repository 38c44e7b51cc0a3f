#pragma once

#include "Properties.h"
#include "RilexController.h"

#include <memory>
#include <string>

namespace ZMV {

// A RAID controller. All CIM instances that describe the same controller share one Controller object.
class Controller {
public:
    // The data of `hardware` must already have been read successfully.
    Controller(int index, RilexController& hardware);

    int const index; // starting from 1, in the order in which the adapter lists the controllers
    RilexController& hardware;
    // The state that most CIM instances show to clients. Each pass replaces it with the newest state. Protected by the
    // mutex of the provider.
    std::shared_ptr<RilexState const> publishedState;

    // Returns the controller's data as of the last pass. If the controller has stopped responding, the status values in
    // this data are unknown.
    RilexControllerData getData() const
    {
        return publishedState->data.isKnown() ? *publishedState->data.lastKnown()
                                              : publishedState->data.lastKnown()->copyWithUnknownStatus();
    }
    // Returns the serial number. If the controller reports none, or one that another controller has reported before,
    // returns "NoSerialNum" and the PCI address.
    std::string getSerialNumber() const;
    physloc_t getLocation() const;
    bool isInSlot() const;

    // The result of getSerialNumber() when the controller was published, or that of getLocationId() if the serial
    // number was blank. This is the name of the controller's ZMV_VZArraySystem, and part of the keys of many instances.
    std::string const uniqueId;
    // Returns true if the controller now reports a serial number, and this number is different from uniqueId.
    bool hasNewSerialNumber() const;
    std::string getLocationId() const; // for example, "PCISLOT-3"
    // Returns, for example, "P123ABC:1I", or ":1I" if the serial number is blank.
    std::string makePortId(std::string const& port) const;

    // Returns, for example, "Rilex in Slot=3".
    std::string getName() const { return makeName("Rilex "); }
    // Like getName(), but the name begins with "Rilex External" if the location is unknown.
    std::string getNameAssumingExternal() const { return makeName("Rilex External "); }

    // Returns the status of the controller itself, which doesn't include its devices. The status text begins with
    // `partName`, such as "Port controller".
    ElementStatus getStatus(std::string const& partName) const;

private:
    // Returns a name that begins with "Rilex in" if the controller is in a slot, with "Rilex" if it is embedded, and
    // with `prefixIfLocationUnknown` if its location is unknown.
    std::string makeName(char const* prefixIfLocationUnknown) const;
};

} // namespace ZMV
