#pragma once

#include "BladeMRA.h"
#include "PolledValue.h"
#include "Properties.h"

#include <string>

namespace ZMV {

// The enclosure that the server sits in, as all instances see it.
class Enclosure {
public:
    using Text = PolledValue<std::string>;

    Enclosure(BladeMRADataObject const& found, Logger const& logger) { take(found, logger); }

    // What was read now; nothing when that failed.
    void take(std::optional<BladeMRADataObject> const& now, Logger const& logger);

    std::string title() const;
    ElementStatus status() const;

    Text name, dnsName, address, model, serialNumber, productId, firmware, bay, rackName, rackId;

private:
    PolledValue<operationalStatus> _status;
};

// "Unknown" when it was never told.
std::string orUnknown(Enclosure::Text const& text);

} // namespace ZMV
