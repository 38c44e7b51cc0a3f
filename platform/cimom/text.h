// How CIM values are written and read.
#pragma once

#include "objects.h"

#include <nlohmann/json.hpp>

namespace cimom {

// //host/namespace:Class.Key="value",Number=1 without white space: "%", white space and control characters stand as
// %XX. A key that refers to another object holds that object's path. Host and namespace may be missing. A path is also
// read as it stands in a printed property, where its quotes are escaped.
std::string toText(ObjectPath const& path);
ObjectPath toPath(std::string const& text); // throws std::invalid_argument

// error 6 ERR_NOT_FOUND: message
std::string toText(CimError const& error);

// As in MOF: "text", 5, true, {1, 2}, NULL; an instance with one property a line.
std::string toMof(Value const& value);
std::string toMof(Instance const& instance);

// A value of the type named as in MOF: "uint16", "string[]", "datetime", "reference"... Throws std::invalid_argument.
Value toValue(std::string const& type, nlohmann::ordered_json const& value);

} // namespace cimom
