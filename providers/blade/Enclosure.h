#pragma once

#include "BladeMRA.h"
#include "Properties.h"
#include "Reading.h"

#include <string>

namespace ZMV {

// The enclosure that the server sits in, as all instances see it: as it was found, with its status now.
class Enclosure {
public:
    Enclosure(BladeMRADataObject const& found, Logger const& logger) : data(found) { takeStatus(found, logger); }

    // Of what was read now; nothing when that failed.
    void takeStatus(std::optional<BladeMRADataObject> const& now, Logger const& logger);

    // "Unknown" when it is not known.
    std::string text(int (BladeMRADataObject::*getter)(std::string&) const) const;
    std::string name() const;
    ElementStatus status() const;

    BladeMRADataObject const data;

private:
    Reading<operationalStatus> _status;
};

} // namespace ZMV
