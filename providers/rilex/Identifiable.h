#pragma once

#include "RilexController.h"

#include <vector>

namespace ZMV {

// Base class of the CIM instances that have the method "Identify". Administrators call this method to find drives in a
// rack.
class Identifiable {
public:
    virtual ~Identifiable() = default;

    struct Drives {
        RilexController& controller;
        std::vector<RilexPhysicalDisk> records;
    };
    // Returns all drives that belong to this instance.
    virtual Drives getDrives() const = 0;
};

} // namespace ZMV
