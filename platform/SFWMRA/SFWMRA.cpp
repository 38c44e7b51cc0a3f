/*
 * Reads the firmware images of the current machine one by one from the "/firmware" list of its
 * JSON description. SFWMRA holds the position of the next image, and getNextData() copies that
 * image into a record supplied by the caller. The record stores each value as an optional, from
 * which its getters derive their return codes.
 */
#include "SFWMRA.h"

#include <SimulatedOperation.h>

using machine::Json;
using machine::Machine;

namespace {

template <class T>
std::optional<T> readField(Json const& image, char const* name)
{
    return image.contains(name) ? std::optional(image.at(name).get<T>()) : std::nullopt;
}

// Copies a known value to the target and returns 0. If the value is unknown, returns 1.
template <class T>
int copyIfKnown(std::optional<T> const& value, T& target)
{
    // If the value is unknown, this assigns the target to itself and so leaves it unchanged.
    target = value.value_or(target);
    return value ? 0 : 1;
}

} // namespace

SFWMRADataObject::SFWMRADataObject(Logger& logger) : _logger(logger) {}
SFWMRADataObject::SFWMRADataObject(SFWMRADataObject const& other) = default;
SFWMRADataObject::~SFWMRADataObject() = default;

int SFWMRADataObject::getSFWCaption(std::string& caption) const
{
    return copyIfKnown(_caption, caption);
}

int SFWMRADataObject::getSFWElementName(std::string& name) const
{
    return copyIfKnown(_elementName, name);
}

int SFWMRADataObject::getSFWVersion(std::string& version) const
{
    return copyIfKnown(_version, version);
}

int SFWMRADataObject::getSFWIdentityInfo(std::string& info) const
{
    return copyIfKnown(_identityInfo, info);
}

int SFWMRADataObject::getSFWReleaseDate(long& secondsSinceEpoch) const
{
    return copyIfKnown(_releaseDate, secondsSinceEpoch);
}

int SFWMRADataObject::getSFWActive(bool& active) const
{
    return copyIfKnown(_active, active);
}

SFWMRA::SFWMRA(Logger& logger) : _logger(logger) {}
SFWMRA::~SFWMRA() = default;

int SFWMRA::getFirstData(SFWMRADataObject* record)
{
    // Restarts the list, so the same object can go through it repeatedly.
    _next = 0;
    return getNextData(record);
}

int SFWMRA::getNextData(SFWMRADataObject* record)
{
    auto const position = std::to_string(_next);
    return machine::simulateOperation("SFWMRA", position, [&] {
        auto const image = Machine::current().getField("/firmware/" + position);
        // Leaves the record and the position unchanged. With two images, positions 0 and 1 succeed
        // and position 2 ends the list.
        if (image.is_null())
            return 2;
        // Missing fields are stored as std::nullopt, so a reused record keeps no values of the
        // previous image.
        record->_caption = readField<std::string>(image, "caption");
        record->_elementName = readField<std::string>(image, "elementName");
        record->_version = readField<std::string>(image, "version");
        record->_identityInfo = readField<std::string>(image, "identityInfo");
        record->_active = readField<bool>(image, "active");
        record->_releaseDate = std::nullopt;
        if (image.contains("releaseDate"))
            record->_releaseDate = machine::toSeconds(image.at("releaseDate"));
        // Advances only after all fields have been read. If reading throws, the next call tries
        // the same image again.
        ++_next;
        return 0;
    });
}

SFWMRA* sfwMRAFactory(Logger& logger)
{
    // The operation does no work; its result only decides whether an adapter is created.
    return machine::simulateOperation("sfwMRAFactory", "", [] { return 0; }) == 0 ? new SFWMRA(logger) : nullptr;
}
