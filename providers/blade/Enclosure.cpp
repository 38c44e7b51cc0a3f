#include "Enclosure.h"

namespace ZMV {

using Data = BladeMRADataObject;

void Enclosure::update(std::optional<Data> const& data, Logger const& logger)
{
    // Updates a value with the result of a getter. Returns true if this attempt has failed and the previous attempt
    // hasn't, so that the caller can log each problem once.
    auto const updateValue = [&](auto& value, auto getter) {
        return value.update(data ? getValue(*data, getter) : std::nullopt);
    };
    updateValue(name, &Data::getEnclosureName);
    updateValue(dnsName, &Data::getEnclosureDNS);
    updateValue(address, &Data::getEnclosureIP);
    updateValue(model, &Data::getEnclosureModel);
    updateValue(serialNumber, &Data::getEnclosureSerial);
    updateValue(productId, &Data::getEnclosureProdID);
    updateValue(firmware, &Data::getEnclosureFWVer);
    updateValue(bay, &Data::getBladeBay);
    updateValue(rackName, &Data::getRackName);
    updateValue(rackId, &Data::getRackUUID);
    if (updateValue(_status, &Data::getEnclosureOpStatus))
        logger.warn("the status of the enclosure can't be read");
}

std::string Enclosure::getTitle() const
{
    return "JQ Rackvane enclosure" + (name.lastKnown() ? " " + *name.lastKnown() : "");
}

ElementStatus Enclosure::getStatus() const
{
    auto const status = _status.current().value_or(operationalStatus::unknown);
    return {status, "Server Blade Enclosure and Frame Warden status: " + opstatusToString(status)};
}

std::string getTextOrUnknown(Enclosure::Text const& text)
{
    return text.lastKnown().value_or("Unknown");
}

} // namespace ZMV
