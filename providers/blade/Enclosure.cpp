#include "Enclosure.h"

namespace ZMV {

using Data = BladeMRADataObject;

void Enclosure::take(std::optional<Data> const& now, Logger const& logger)
{
    auto const follow = [&](auto& fact, auto getter) {
        return fact.update(now ? valueOf(*now, getter) : std::nullopt);
    };
    follow(name, &Data::getEnclosureName);
    follow(dnsName, &Data::getEnclosureDNS);
    follow(address, &Data::getEnclosureIP);
    follow(model, &Data::getEnclosureModel);
    follow(serialNumber, &Data::getEnclosureSerial);
    follow(productId, &Data::getEnclosureProdID);
    follow(firmware, &Data::getEnclosureFWVer);
    follow(bay, &Data::getBladeBay);
    follow(rackName, &Data::getRackName);
    follow(rackId, &Data::getRackUUID);
    if (follow(_status, &Data::getEnclosureOpStatus))
        logger.warn("the status of the enclosure can't be read");
}

std::string Enclosure::title() const
{
    return "JQ Rackvane enclosure" + (name.lastKnown() ? " " + *name.lastKnown() : "");
}

ElementStatus Enclosure::status() const
{
    auto const status = _status.current().value_or(operationalStatus::unknown);
    return {status, "Server Blade Enclosure and Frame Warden status: " + opstatusToString(status)};
}

std::string orUnknown(Enclosure::Text const& text)
{
    return text.lastKnown().value_or("Unknown");
}

} // namespace ZMV
