#include "objects.h"

#include "text.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <strings.h>

namespace cimom {

namespace {

constexpr CMPIVersion version = 200;
constexpr uint64_t second = 1'000'000;
constexpr time_t secondsOfDay = 86'400;
constexpr size_t signAt = 21; // in a date's text: the time stands before it, the offset after it

// What a getter returns stays with the object asked.
template <class Lent>
Lent* lend(Lent const& object, CMPIStatus* status)
{
    report(status);
    return const_cast<Lent*>(&object);
}

CMPIData lend(Value const* value, CMPIrc otherwise, CMPIStatus* status)
{
    report(status, value ? CMPI_RC_OK : otherwise);
    return value ? value->data() : Value().data();
}

CMPIStatus set(String& text, char const* value)
{
    text.text = value;
    return {};
}

// The functions of an object that holds values by name.
template <class Owner, Members Owner::*members, CMPIrc missing>
struct Named {
    using Face = typename Owner::Face;

    static CMPIStatus set(Face* owner, char const* name, CMPIValue const* value, CMPIType type)
    {
        return outcomeOf([&] { (Owner::of(owner).*members).set(name, Value(type, value)); });
    }

    static CMPIData get(Face const* owner, char const* name, CMPIStatus* status)
    {
        return lend((Owner::of(owner).*members).find(name), missing, status);
    }

    static CMPIData getAt(Face const* owner, CMPICount index, CMPIString** name, CMPIStatus* status)
    {
        auto const& all = Owner::of(owner).*members;
        if (index >= all.size())
            return lend(nullptr, missing, status);
        if (name)
            *name = lend(all[index].name, nullptr);
        return lend(&all[index].value, missing, status);
    }

    static CMPICount count(Face const* owner, CMPIStatus* status)
    {
        report(status);
        return static_cast<CMPICount>((Owner::of(owner).*members).size());
    }
};

// Callers tell a missing property by "not found", for which the standard has another code.
using Keys = Named<ObjectPath, &ObjectPath::keys, CMPI_RC_ERR_NO_SUCH_PROPERTY>;
using Properties = Named<Instance, &Instance::properties, CMPI_RC_ERR_NOT_FOUND>;
using Arguments = Named<Args, &Args::values, CMPI_RC_ERR_NO_SUCH_PROPERTY>;
using Entries = Named<Context, &Context::entries, CMPI_RC_ERR_NO_SUCH_PROPERTY>;

void setElement(Array& array, CMPICount index, Value element)
{
    if (index >= array.values.size())
        throw CimError(CMPI_RC_ERR_NO_SUCH_PROPERTY, "no element " + std::to_string(index));
    if (!element.isNull() && element.data().type != array.elementType)
        throw CimError(CMPI_RC_ERR_TYPE_MISMATCH, "not of the type of the array");
    array.values[index] = std::move(element);
}

std::string dateText(uint64_t microseconds, bool interval)
{
    auto const seconds = static_cast<time_t>(microseconds / second);
    tm parts = {};
    gmtime_r(&seconds, &parts);
    char day[32];
    if (interval)
        std::snprintf(day, sizeof day, "%08ld", seconds / secondsOfDay);
    else
        std::strftime(day, sizeof day, "%Y%m%d", &parts);
    char text[64];
    std::snprintf(text, sizeof text, "%s%02d%02d%02d.%06u%c000", day, parts.tm_hour, parts.tm_min, parts.tm_sec,
                  static_cast<unsigned>(microseconds % second), interval ? ':' : '+');
    return text;
}

DateTime parseDate(std::string const& text)
{
    auto const require = [&](bool valid) {
        if (!valid)
            throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, '"' + text + "\" is no date");
    };
    auto const number = [&](size_t begin, size_t count) {
        int result = 0;
        for (auto const digit : text.substr(begin, count)) {
            require(digit >= '0' && digit <= '9');
            result = 10 * result + (digit - '0');
        }
        return result;
    };
    require(text.size() == signAt + 4 && std::string_view("+-:").find(text[signAt]) != std::string_view::npos);
    bool const interval = text[signAt] == ':';
    tm parts = {};
    parts.tm_year = interval ? 70 : number(0, 4) - 1900;
    parts.tm_mon = interval ? 0 : number(4, 2) - 1;
    parts.tm_mday = interval ? 1 + number(0, 8) : number(6, 2);
    parts.tm_hour = number(8, 2);
    parts.tm_min = number(10, 2);
    parts.tm_sec = number(12, 2);
    auto const microseconds = static_cast<uint64_t>(timegm(&parts)) * second + number(15, 6);
    // A date that does not exist, such as the 31st of June, has become another one.
    require(dateText(microseconds, interval).compare(0, signAt, text, 0, signAt) == 0);

    auto const offset = number(signAt + 1, 3) * (60 * second);
    if (interval)
        return {microseconds, true};
    return {text[signAt] == '-' ? microseconds + offset : microseconds - offset, false};
}

// Calls the function with the pointer to the object that a value refers to, if it is of such a type.
template <class Function>
void withObject(CMPIData& data, Function const& function)
{
    if (data.type & CMPI_ARRAY)
        return function(data.value.array);
    switch (data.type) {
    case CMPI_string: return function(data.value.string);
    case CMPI_dateTime: return function(data.value.dateTime);
    case CMPI_ref: return function(data.value.ref);
    case CMPI_instance: return function(data.value.inst);
    }
    if (data.type >= CMPI_instance)
        throw CimError(CMPI_RC_ERR_INVALID_DATA_TYPE, "no value has the type " + std::to_string(data.type));
}

bool sameKey(Value const& left, Value const& right)
{
    auto const* path = left.as<ObjectPath>();
    auto const* other = right.as<ObjectPath>();
    return path && other ? *path == *other : toMof(left) == toMof(right);
}

} // namespace

bool sameName(std::string_view left, std::string_view right)
{
    return left.size() == right.size() && strncasecmp(left.data(), right.data(), left.size()) == 0;
}

Value::Value(CMPIType type, CMPIValue const* value)
{
    if (type == CMPI_chars) {
        *this = value && value->chars ? Value(std::string(value->chars)) : Value(CMPI_string, nullptr);
        return;
    }
    _data.type = type;
    if (!value)
        return;
    _data.value = *value;
    _data.state = CMPI_goodValue;
    withObject(_data, [this]<class Face>(Face*& object) {
        if (!object) {
            _data.state = CMPI_nullValue;
            return;
        }
        object = object->ft->clone(object, nullptr);
        _object = {object, [](Face* last) { last->ft->release(last); }};
    });
}

CMPIData Value::handOver() const
{
    auto data = _data;
    if (!isNull())
        withObject(data, [](auto*& object) { object = object->ft->clone(object, nullptr); });
    return data;
}

void Members::set(std::string const& name, Value value)
{
    for (auto& member : _members) {
        if (sameName(member.name.text, name)) {
            member.value = std::move(value);
            return;
        }
    }
    _members.push_back({name, std::move(value)});
}

Value const* Members::find(std::string_view name) const
{
    for (auto const& member : _members)
        if (sameName(member.name.text, name))
            return &member.value;
    return nullptr;
}

std::string Members::text(std::string_view name) const
{
    auto const* value = find(name);
    auto const* string = value ? value->as<String>() : nullptr;
    return string ? string->text : "";
}

DateTime::DateTime(uint64_t count, bool isInterval)
    : microseconds(count), interval(isInterval), text(dateText(count, isInterval))
{
    if (text.text.size() != signAt + 4)
        throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, "a date beyond the year 9999");
}

DateTime::DateTime(std::string const& written) : DateTime(parseDate(written)) {}

bool ObjectPath::operator==(ObjectPath const& other) const
{
    return sameName(nameSpace.text, other.nameSpace.text) && sameName(className.text, other.className.text) &&
           keys.size() == other.keys.size() && std::all_of(keys.begin(), keys.end(), [&](auto const& key) {
               auto const* value = other.keys.find(key.name.text);
               return value && sameKey(key.value, *value);
           });
}

Context::Context()
{
    entries.set("CMPIPrincipal", std::string("root"));
}

// The tables. A slot that is left out is not served.

CMPIStringFT const String::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getCharPtr = [](auto* string, auto* status) { return lend(of(string), status)->text.c_str(); },
};

CMPIArrayFT const Array::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getSize = [](auto* array, auto* status) { return CMPICount(lend(of(array), status)->values.size()); },
    .getSimpleType = [](auto* array, auto* status) { return lend(of(array), status)->elementType; },
    .getElementAt =
        [](auto* array, auto index, auto* status) {
            auto const& elements = of(array).values;
            return lend(index < elements.size() ? &elements[index] : nullptr, CMPI_RC_ERR_NO_SUCH_PROPERTY, status);
        },
    .setElementAt =
        [](auto* array, auto index, auto* value, auto valueType) {
            return outcomeOf([&] { setElement(of(array), index, Value(valueType, value)); });
        },
};

CMPIDateTimeFT const DateTime::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getBinaryFormat = [](auto* time, auto* status) { return lend(of(time), status)->microseconds; },
    .getStringFormat = [](auto* time, auto* status) -> CMPIString* { return lend(of(time).text, status); },
    .isInterval = [](auto* time, auto* status) { return CMPIBoolean(lend(of(time), status)->interval); },
};

CMPIObjectPathFT const ObjectPath::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .setNameSpace = [](auto* path, auto* text) { return set(of(path).nameSpace, text); },
    .getNameSpace = [](auto* path, auto* status) -> CMPIString* { return lend(of(path).nameSpace, status); },
    .setHostname = [](auto* path, auto* text) { return set(of(path).host, text); },
    .getHostname = [](auto* path, auto* status) -> CMPIString* { return lend(of(path).host, status); },
    .setClassName = [](auto* path, auto* text) { return set(of(path).className, text); },
    .getClassName = [](auto* path, auto* status) -> CMPIString* { return lend(of(path).className, status); },
    .addKey = Keys::set,
    .getKey = Keys::get,
    .getKeyAt = Keys::getAt,
    .getKeyCount = Keys::count,
    .toString = [](auto* path, auto* status) -> CMPIString* {
        report(status);
        return new String(toText(of(path)));
    },
};

CMPIInstanceFT const Instance::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getProperty = Properties::get,
    .getPropertyAt = Properties::getAt,
    .getPropertyCount = Properties::count,
    .setProperty = Properties::set,
    .getObjectPath = [](auto* instance, auto* status) { return ObjectPath::clone(&of(instance).path, status); },
};

CMPIArgsFT const Args::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .addArg = Arguments::set,
    .getArg = Arguments::get,
    .getArgAt = Arguments::getAt,
    .getArgCount = Arguments::count,
};

CMPIContextFT const Context::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getEntry = Entries::get,
    .getEntryAt = Entries::getAt,
    .getEntryCount = Entries::count,
    .addEntry = Entries::set,
};

CMPIEnumerationFT const Enumeration::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getNext =
        [](auto* walk, auto* status) {
            auto& self = of(walk);
            auto const* object = self.next < self.objects.size() ? &self.objects[self.next++] : nullptr;
            return lend(object, CMPI_RC_ERR_NOT_FOUND, status);
        },
    .hasNext =
        [](auto* walk, auto* status) {
            auto const* asked = lend(of(walk), status);
            return CMPIBoolean(asked->next < asked->objects.size());
        },
};

CMPISelectExpFT const SelectExp::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getString = [](auto* expression, auto* status) -> CMPIString* { return lend(of(expression).query, status); },
};

CMPIResultFT const Result::functions = {
    .ftVersion = version,
    .returnData = [](auto* result, auto* value,
                     auto type) { return outcomeOf([&] { of(result).answers.emplace_back(type, value); }); },
    .returnInstance =
        [](auto* result, auto* instance) {
            return outcomeOf([&] { of(result).answers.emplace_back(Instance::of(instance)); });
        },
    .returnObjectPath =
        [](auto* result, auto* path) {
            return outcomeOf([&] { of(result).answers.emplace_back(ObjectPath::of(path)); });
        },
    .returnDone = [](auto*) { return CMPIStatus(); },
};

} // namespace cimom
