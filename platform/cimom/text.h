// Conversions between CIM values and text.
#pragma once

#include "objects.h"

#include <nlohmann/json.hpp>

namespace cimom {

// Formats a path like this: //host/namespace:Class.Key="value",Number=1
// The host and the namespace are left out if they are empty. In names and values, "%", white space and control
// characters are replaced by their hexadecimal code, for example "%20". The value of a reference key is a path, too.
std::string toText(ObjectPath const& path);
// Parses a path that toText() has formatted. The path can also be copied from a property in the output of toMof(),
// where its quotes are escaped. Throws std::invalid_argument if the path is malformed.
ObjectPath toPath(std::string const& text);

// Returns the error with its code and name, for example "error 6 ERR_NOT_FOUND: no such lamp".
std::string toText(CimError const& error);

// These functions format values like MOF, the language of CIM schemas: "text", 5, true, {1, 2}, NULL. An instance has
// one line for each property.
std::string toMof(Value const& value);
std::string toMof(Instance const& instance);

// Converts JSON to a value of the given type. The types have the same names as in MOF, for example "uint16",
// "string[]", "datetime" or "reference". Throws std::invalid_argument if the type is unknown or doesn't fit the JSON
// value.
Value toValue(std::string const& type, nlohmann::ordered_json const& value);

} // namespace cimom
