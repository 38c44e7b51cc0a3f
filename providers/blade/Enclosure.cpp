#include "Enclosure.h"

namespace ZMV {

using Data = BladeMRADataObject;

void Enclosure::takeStatus(std::optional<Data> const& now, Logger const& logger)
{
    if (_status.take(now ? valueOf(*now, &Data::getEnclosureOpStatus) : std::nullopt))
        logger.warn("the status of the enclosure can't be read");
}

std::string Enclosure::text(int (Data::*getter)(std::string&) const) const
{
    return valueOf(data, getter).value_or("Unknown");
}

std::string Enclosure::name() const
{
    auto const name = valueOf(data, &Data::getEnclosureName);
    return "JQ Rackvane enclosure" + (name ? " " + *name : "");
}

ElementStatus Enclosure::status() const
{
    auto const status = _status.now().value_or(operationalStatus::unknown);
    return {status, "Server Blade Enclosure and Frame Warden status: " + opstatusToString(status)};
}

} // namespace ZMV
