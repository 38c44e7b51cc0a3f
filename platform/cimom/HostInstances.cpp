#include "HostInstances.h"

#include "propertyTypes.h"
#include "text.h"

#include <Machine.h>
#include <host.h>

#include <algorithm>

namespace cimom {

using machine::Json;
using machine::Machine;
using machine::MachineError;

namespace {

// Converts a JSON value to a CIM value. A number becomes a uint32, unless the JSON value names a different type, such
// as {"uint16": 5}.
Value parseValue(Json const& json)
{
    if (json.is_object() && json.size() == 1)
        return toValue(json.begin().key(), json.front());
    return toValue(json.is_string() ? "string" : json.is_boolean() ? "boolean" : "uint32", json);
}

// Adds the CIM values in a field of `description`, such as "keys" or "properties". Does nothing if the field is
// missing.
void addValues(NamedValues& values, Json const& description, char const* fieldName)
{
    auto const field = description.value(fieldName, Json::object());
    for (auto const& [name, json] : field.items())
        values.set(name, parseValue(json));
}

// Makes an instance with the given properties. Adds the name of this server to the path, and the keys of the path to
// the properties.
Instance makeInstance(ObjectPath path, NamedValues const& properties)
{
    path.host.text = getHostName();
    Instance instance(std::move(path));
    instance.properties = instance.path.keys;
    for (auto const& [name, value] : properties)
        instance.properties.set(name.text, value);
    for (auto const& [name, value] : instance.properties)
        requireStandardType(name.text, value.data().type);
    return instance;
}

std::vector<Instance> readDescribedInstances()
{
    std::vector<Instance> instances;
    for (auto const& description : Machine::current().getField("/cim/instances")) {
        try {
            ObjectPath path(description.value("namespace", "root/cimv2"), description.at("class"));
            addValues(path.keys, description, "keys");
            NamedValues properties;
            addValues(properties, description, "properties");
            instances.push_back(makeInstance(std::move(path), properties));
        } catch (std::exception const& error) {
            throw MachineError("/cim/instances/" + std::to_string(instances.size()), error);
        }
    }
    return instances;
}

// Returns whether a method result in the server's description applies to a call with these arguments. Arguments that
// the description doesn't mention may have any value.
bool matchesArguments(Json const& description, Args const& in)
{
    NamedValues expectedArguments;
    addValues(expectedArguments, description, "in");
    return std::ranges::all_of(expectedArguments, [&](auto const& expected) {
        auto const* const value = in.values.find(expected.name.text);
        return value && toMof(*value) == toMof(expected.value);
    });
}

} // namespace

std::string getHostName()
{
    char name[256] = {};
    host::getHostName(name, sizeof name - 1);
    return name;
}

std::vector<Instance> HostInstances::getAllLocked() const
{
    auto instances = readDescribedInstances();
    std::erase_if(instances, [this](auto const& instance) {
        return std::ranges::find(_removedPaths, instance.path) != _removedPaths.end();
    });
    instances.insert(instances.end(), _created.begin(), _created.end());
    return instances;
}

std::vector<Instance> HostInstances::getAll() const
{
    std::lock_guard const lock(_mutex);
    return getAllLocked();
}

Instance HostInstances::get(ObjectPath const& path) const
{
    auto const instances = getAll();
    auto const found = std::ranges::find(instances, path, &Instance::path);
    if (found == instances.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    return *found;
}

ObjectPath HostInstances::create(ObjectPath path, NamedValues const& properties)
{
    auto instance = makeInstance(std::move(path), properties);
    std::lock_guard const lock(_mutex);
    auto const instances = getAllLocked();
    if (std::ranges::find(instances, instance.path, &Instance::path) != instances.end())
        throw CimError(CMPI_RC_ERR_ALREADY_EXISTS, toText(instance.path));
    _created.push_back(instance);
    return instance.path;
}

void HostInstances::remove(ObjectPath const& path)
{
    std::lock_guard const lock(_mutex);
    if (std::erase_if(_created, [&](auto const& instance) { return instance.path == path; }) > 0)
        return;
    auto const instances = getAllLocked();
    if (std::ranges::find(instances, path, &Instance::path) == instances.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    _removedPaths.push_back(path);
}

Value invokeHostMethod(std::string const& className, std::string const& method, Args const& in, Args& out)
{
    auto const name = className + "." + method;
    auto const methods = Machine::current().getField("/cim/methods");
    for (auto const& [key, description] : methods.items()) {
        if (!isSameName(key, name))
            continue;
        try {
            auto const results = description.is_array() ? description : Json::array({description});
            auto const result =
                std::ranges::find_if(results, [&](auto const& candidate) { return matchesArguments(candidate, in); });
            if (result == results.end())
                break;
            addValues(out.values, *result, "out");
            return parseValue(result->at("return"));
        } catch (std::exception const& error) {
            throw MachineError("/cim/methods/" + key, error);
        }
    }
    throw CimError(CMPI_RC_ERR_METHOD_NOT_FOUND, name);
}

} // namespace cimom
