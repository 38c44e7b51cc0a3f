#pragma once

namespace ZMV {

// Base class of the CIM instances that have the method "Identify". Administrators call this method to find drives in a
// rack.
class Identifiable {
public:
    virtual ~Identifiable() = default;

    // Makes the lights of all drives that belong to this instance blink. Returns 0, or -1 if the controller rejects the
    // command.
    virtual int blinkDrives(unsigned tenthsOfSeconds) const = 0;
};

} // namespace ZMV
