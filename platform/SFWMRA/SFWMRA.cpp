#include "SFWMRA.h"

#include <SimulatedOperation.h>

using machine::Json;
using machine::Machine;

namespace {

template <class T>
std::optional<T> fact(Json const& image, char const* name)
{
    return image.contains(name) ? std::optional(image.at(name).get<T>()) : std::nullopt;
}

template <class T>
int give(std::optional<T> const& fact, T& value)
{
    value = fact.value_or(value);
    return fact ? 0 : 1;
}

} // namespace

int SFWMRADataObject::getSFWCaption(std::string& caption) const
{
    return give(_caption, caption);
}

int SFWMRADataObject::getSFWElementName(std::string& name) const
{
    return give(_elementName, name);
}

int SFWMRADataObject::getSFWVersion(std::string& version) const
{
    return give(_version, version);
}

int SFWMRADataObject::getSFWIdentityInfo(std::string& info) const
{
    return give(_identityInfo, info);
}

int SFWMRADataObject::getSFWReleaseDate(long& secondsSinceEpoch) const
{
    return give(_releaseDate, secondsSinceEpoch);
}

int SFWMRADataObject::getSFWActive(bool& active) const
{
    return give(_active, active);
}

int SFWMRA::getFirstData(SFWMRADataObject* record)
{
    _next = 0;
    return getNextData(record);
}

int SFWMRA::getNextData(SFWMRADataObject* record)
{
    auto const position = std::to_string(_next);
    return machine::simulateOperation("SFWMRA", position, [&] {
        auto const image = Machine::current().getField("/firmware/" + position);
        if (image.is_null())
            return 2;
        record->_caption = fact<std::string>(image, "caption");
        record->_elementName = fact<std::string>(image, "elementName");
        record->_version = fact<std::string>(image, "version");
        record->_identityInfo = fact<std::string>(image, "identityInfo");
        record->_active = fact<bool>(image, "active");
        record->_releaseDate = std::nullopt;
        if (image.contains("releaseDate"))
            record->_releaseDate = machine::toSeconds(image.at("releaseDate"));
        ++_next;
        return 0;
    });
}

SFWMRA* sfwMRAFactory(Logger const& logger)
{
    return machine::simulateOperation("sfwMRAFactory", "", [] { return 0; }) == 0 ? new SFWMRA(logger) : nullptr;
}
