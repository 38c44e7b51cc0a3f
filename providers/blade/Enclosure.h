#pragma once

#include "BladeMRA.h"
#include "Properties.h"

#include <string>

namespace ZMV {

// The enclosure that the server sits in, as all instances see it.
class Enclosure {
public:
    explicit Enclosure(BladeMRADataObject const& given) : data(given) {}

    // "Unknown" when it is not known.
    std::string text(int (BladeMRADataObject::*getter)(std::string&) const) const;
    std::string name() const;
    ElementStatus status() const;

    BladeMRADataObject const data;
};

} // namespace ZMV
