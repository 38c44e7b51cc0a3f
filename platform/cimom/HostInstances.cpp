#include "HostInstances.h"

#include "text.h"

#include <Machine.h>
#include <host.h>

#include <algorithm>

namespace cimom {

using machine::Json;
using machine::Machine;
using machine::MachineError;

namespace {

// A text, a truth value, a number (uint32), or with its type: {"uint16": 5}.
Value valueOf(Json const& fact)
{
    if (fact.is_object() && fact.size() == 1)
        return toValue(fact.begin().key(), fact.front());
    return toValue(fact.is_string() ? "string" : fact.is_boolean() ? "boolean" : "uint32", fact);
}

void addDescribed(Members& members, Json const& facts, char const* name)
{
    auto const described = facts.value(name, Json::object());
    for (auto const& [key, fact] : described.items())
        members.set(key, valueOf(fact));
}

// Keys are properties too.
Instance makeInstance(ObjectPath path, Members const& properties)
{
    path.host.text = hostName();
    Instance instance(std::move(path));
    instance.properties = instance.path.keys;
    for (auto const& [name, value] : properties)
        instance.properties.set(name.text, value);
    return instance;
}

std::vector<Instance> describedInstances()
{
    std::vector<Instance> instances;
    for (auto const& fact : Machine::current().getField("/cim/instances")) {
        try {
            ObjectPath path(fact.value("namespace", "root/cimv2"), fact.at("class"));
            addDescribed(path.keys, fact, "keys");
            Members properties;
            addDescribed(properties, fact, "properties");
            instances.push_back(makeInstance(std::move(path), properties));
        } catch (std::exception const& error) {
            throw MachineError("/cim/instances/" + std::to_string(instances.size()), error);
        }
    }
    return instances;
}

// Whether an answer is meant for a call with these arguments.
bool isFor(Json const& answer, Args const& in)
{
    Members expected;
    addDescribed(expected, answer, "in");
    return std::ranges::all_of(expected, [&](auto const& argument) {
        auto const* const given = in.values.find(argument.name.text);
        return given && toMof(*given) == toMof(argument.value);
    });
}

} // namespace

std::string hostName()
{
    char name[256] = {};
    host::getHostName(name, sizeof name - 1);
    return name;
}

std::vector<Instance> HostInstances::list() const
{
    auto instances = describedInstances();
    std::erase_if(instances, [this](auto const& instance) {
        return std::ranges::find(_removed, instance.path) != _removed.end();
    });
    instances.insert(instances.end(), _created.begin(), _created.end());
    return instances;
}

std::vector<Instance> HostInstances::all() const
{
    std::lock_guard const lock(_mutex);
    return list();
}

Instance HostInstances::get(ObjectPath const& path) const
{
    auto const instances = all();
    auto const found = std::ranges::find(instances, path, &Instance::path);
    if (found == instances.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    return *found;
}

ObjectPath HostInstances::create(ObjectPath path, Members const& properties)
{
    auto instance = makeInstance(std::move(path), properties);
    std::lock_guard const lock(_mutex);
    auto const instances = list();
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
    auto const instances = list();
    if (std::ranges::find(instances, path, &Instance::path) == instances.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    _removed.push_back(path);
}

Value invokeHostMethod(std::string const& className, std::string const& method, Args const& in, Args& out)
{
    auto const name = className + "." + method;
    auto const methods = Machine::current().getField("/cim/methods");
    for (auto const& [key, described] : methods.items()) {
        if (!sameName(key, name))
            continue;
        try {
            auto const answers = described.is_array() ? described : Json::array({described});
            auto const answer = std::ranges::find_if(answers, [&](auto const& each) { return isFor(each, in); });
            if (answer == answers.end())
                break;
            addDescribed(out.values, *answer, "out");
            return valueOf(answer->at("return"));
        } catch (std::exception const& error) {
            throw MachineError("/cim/methods/" + key, error);
        }
    }
    throw CimError(CMPI_RC_ERR_METHOD_NOT_FOUND, name);
}

} // namespace cimom
