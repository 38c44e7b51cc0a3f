#pragma once

#include "BladeMRA.h"
#include "PolledValue.h"
#include "Properties.h"

#include <string>

namespace ZMV {

// The enclosure in which a blade server is installed. All CIM instances that describe the enclosure share one object of
// this class.
class Enclosure {
public:
    using Text = PolledValue<std::string>;

    Enclosure(BladeMRADataObject const& data, Logger const& logger) { update(data, logger); }

    // Stores the data that has been read from the enclosure. Pass std::nullopt if the enclosure could not be read.
    void update(std::optional<BladeMRADataObject> const& data, Logger const& logger);

    std::string getTitle() const;
    ElementStatus getStatus() const;

    Text name, dnsName, address, model, serialNumber, productId, firmware, bay, rackName, rackId;

private:
    PolledValue<operationalStatus> _status;
};

// Returns the text that was last read, or "Unknown" if it has never been read.
std::string getTextOrUnknown(Enclosure::Text const& text);

} // namespace ZMV
