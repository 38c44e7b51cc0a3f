#pragma once

#include "BladeMRA.h"
#include "Properties.h"
#include "Reading.h"

#include <string>

namespace ZMV {

// The enclosure that the server sits in, as all instances see it: as it was found, with its status now.
class Enclosure {
public:
    explicit Enclosure(BladeMRADataObject const& found) : data(found) { takeStatus(found); }

    // Of what was read now; nothing when that failed. True when a failure begins.
    bool takeStatus(std::optional<BladeMRADataObject> const& now);

    // "Unknown" when it is not known.
    std::string text(int (BladeMRADataObject::*getter)(std::string&) const) const;
    std::string name() const;
    ElementStatus status() const;

    BladeMRADataObject const data;

private:
    Reading<operationalStatus> _status;
};

} // namespace ZMV
