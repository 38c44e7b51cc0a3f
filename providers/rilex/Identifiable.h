#pragma once

namespace ZMV {

// An instance whose drives can be found by their light: it answers the method "Identify".
class Identifiable {
public:
    virtual ~Identifiable() = default;

    // Lets its drives blink. 0, or -1 when the controller refuses.
    virtual int identify(unsigned tenthsOfSeconds) const = 0;
};

} // namespace ZMV
