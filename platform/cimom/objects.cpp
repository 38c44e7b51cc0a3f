#include "objects.h"

#include "propertyTypes.h"
#include "text.h"

#include <Machine.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <strings.h>

namespace cimom {

namespace {

constexpr CMPIVersion version = 200;
constexpr uint64_t microsecondsPerSecond = 1'000'000;
constexpr time_t secondsPerDay = 86'400;
constexpr size_t signOffset = 21; // position of the "+", "-" or ":" in "yyyymmddhhmmss.mmmmmm+ooo"

// Sets the status to success, and returns a pointer to an object that the provider must not release. The getters below
// use this function to return parts of other objects.
template <class Type>
Type* borrow(Type const& object, CMPIStatus* status)
{
    setStatus(status);
    return const_cast<Type*>(&object);
}

// Sets the status to success, and returns the data of a value. The provider must not release the data. If `value` is a
// null pointer, sets the status to errorIfMissing and returns a null value.
CMPIData borrowData(Value const* value, CMPIrc errorIfMissing, CMPIStatus* status)
{
    setStatus(status, value ? CMPI_RC_OK : errorIfMissing);
    return value ? value->data() : Value().data();
}

CMPIStatus setText(String& text, char const* value)
{
    text.text = value;
    return {};
}

// The C functions by which providers read and set named values, such as the properties of an instance. `member` is the
// member of the object that contains these values. errorIfMissing is the return code if there is no value with the
// requested name or index.
template <class Owner, NamedValues Owner::*member, CMPIrc errorIfMissing>
struct NamedValueFunctions {
    using Struct = typename Owner::Struct;

    static CMPIStatus set(Struct* owner, char const* name, CMPIValue const* value, CMPIType type)
    {
        return callAndReturnStatus([&] { (Owner::fromCMPI(owner).*member).set(name, Value(type, value)); });
    }

    static CMPIData get(Struct const* owner, char const* name, CMPIStatus* status)
    {
        return borrowData((Owner::fromCMPI(owner).*member).find(name), errorIfMissing, status);
    }

    static CMPIData getAt(Struct const* owner, CMPICount index, CMPIString** name, CMPIStatus* status)
    {
        auto const& values = Owner::fromCMPI(owner).*member;
        if (index >= values.size())
            return borrowData(nullptr, errorIfMissing, status);
        if (name)
            *name = borrow(values[index].name, nullptr);
        return borrowData(&values[index].value, errorIfMissing, status);
    }

    static CMPICount getCount(Struct const* owner, CMPIStatus* status)
    {
        setStatus(status);
        return static_cast<CMPICount>((Owner::fromCMPI(owner).*member).size());
    }
};

using KeyFunctions = NamedValueFunctions<ObjectPath, &ObjectPath::keys, CMPI_RC_ERR_NO_SUCH_PROPERTY>;
// If a property is missing, getProperty() returns CMPI_RC_ERR_NOT_FOUND. The CMPI standard has a different return code
// for this case. Providers accept both codes (see readNamedValue()).
using PropertyFunctions = NamedValueFunctions<Instance, &Instance::properties, CMPI_RC_ERR_NOT_FOUND>;
using ArgumentFunctions = NamedValueFunctions<Args, &Args::values, CMPI_RC_ERR_NO_SUCH_PROPERTY>;
using EntryFunctions = NamedValueFunctions<Context, &Context::entries, CMPI_RC_ERR_NO_SUCH_PROPERTY>;

// Sets an element of an array. Like in other object managers, an array that was created for CMPI_string doesn't accept
// elements that are passed as CMPI_chars, and vice versa.
void setElement(Array& array, CMPICount index, CMPIValue const* element, CMPIType type)
{
    if (index >= array.values.size())
        throw CimError(CMPI_RC_ERR_NO_SUCH_PROPERTY, "the array has no element " + std::to_string(index));
    if (!element)
        throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, "the element is null");
    if (type != array.elementType)
        throw CimError(CMPI_RC_ERR_TYPE_MISMATCH, "the value doesn't have the element type of the array");
    array.values[index] = Value(type, element);
}

std::string formatDateTime(uint64_t microseconds, bool interval)
{
    auto const seconds = static_cast<time_t>(microseconds / microsecondsPerSecond);
    tm parts = {};
    gmtime_r(&seconds, &parts);
    char day[32];
    if (interval)
        std::snprintf(day, sizeof day, "%08ld", seconds / secondsPerDay);
    else
        std::strftime(day, sizeof day, "%Y%m%d", &parts);
    char text[64];
    std::snprintf(text, sizeof text, "%s%02d%02d%02d.%06u%c000", day, parts.tm_hour, parts.tm_min, parts.tm_sec,
                  static_cast<unsigned>(microseconds % microsecondsPerSecond), interval ? ':' : '+');
    return text;
}

DateTime parseDateTime(std::string const& text)
{
    auto const require = [&](bool valid) {
        if (!valid)
            throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, '"' + text + "\" is not a valid date");
    };
    auto const readNumber = [&](size_t begin, size_t count) {
        int result = 0;
        for (auto const digit : text.substr(begin, count)) {
            require(digit >= '0' && digit <= '9');
            result = 10 * result + (digit - '0');
        }
        return result;
    };
    require(text.size() == signOffset + 4 && std::string_view("+-:").find(text[signOffset]) != std::string_view::npos);
    bool const interval = text[signOffset] == ':';
    tm parts = {};
    parts.tm_year = interval ? 70 : readNumber(0, 4) - 1900;
    parts.tm_mon = interval ? 0 : readNumber(4, 2) - 1;
    parts.tm_mday = interval ? 1 + readNumber(0, 8) : readNumber(6, 2);
    parts.tm_hour = readNumber(8, 2);
    parts.tm_min = readNumber(10, 2);
    parts.tm_sec = readNumber(12, 2);
    auto const microseconds = static_cast<uint64_t>(timegm(&parts)) * microsecondsPerSecond + readNumber(15, 6);
    // Reject dates that don't exist, such as 31 June. timegm() converts this date to 1 July, so that formatting the
    // result returns a different text.
    require(formatDateTime(microseconds, interval).compare(0, signOffset, text, 0, signOffset) == 0);

    auto const offset = readNumber(signOffset + 1, 3) * (60 * microsecondsPerSecond);
    if (interval)
        return {microseconds, true};
    return {text[signOffset] == '-' ? microseconds + offset : microseconds - offset, false};
}

// Calls the function with the pointer in `data` that refers to an object, such as a string. The pointer may be null,
// and the function may change it. Does nothing if `data` contains no such pointer, but for example a number. Throws
// CimError if `data` has a type that isn't allowed for values, such as CMPI_args.
template <class Function>
void callWithReferencedObject(CMPIData& data, Function const& function)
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
        throw CimError(CMPI_RC_ERR_INVALID_DATA_TYPE, "values can't have the type " + std::to_string(data.type));
}

bool isSameKeyValue(Value const& left, Value const& right)
{
    auto const* path = left.as<ObjectPath>();
    auto const* other = right.as<ObjectPath>();
    return path && other ? *path == *other : toMof(left) == toMof(right);
}

} // namespace

bool isSameName(std::string_view left, std::string_view right)
{
    return left.size() == right.size() && strncasecmp(left.data(), right.data(), left.size()) == 0;
}

Value::Value(CMPIType type, CMPIValue const* value)
{
    if (type == CMPI_chars) {
        // In this case, the pointer refers to the text itself.
        *this = value ? Value(std::string(reinterpret_cast<char const*>(value))) : Value(CMPI_string, nullptr);
        return;
    }
    bool const isTextArray = type == (CMPI_ARRAY | CMPI_chars);
    _data.type = isTextArray ? CMPIType(CMPI_ARRAY | CMPI_string) : type;
    if (!value)
        return;
    _data.value = *value;
    _data.state = CMPI_goodValue;
    callWithReferencedObject(_data, [this]<class Struct>(Struct*& object) {
        if (!object) {
            _data.state = CMPI_nullValue;
            return;
        }
        object = object->ft->clone(object, nullptr);
        _object = {object, [](Struct* unusedObject) { unusedObject->ft->release(unusedObject); }};
    });
    if (isTextArray && _object)
        Array::fromCMPI(_data.value.array).elementType = CMPI_string;
}

CMPIData Value::cloneData() const
{
    auto data = _data;
    if (!isNull())
        callWithReferencedObject(data, [](auto*& object) { object = object->ft->clone(object, nullptr); });
    return data;
}

void NamedValues::set(std::string const& name, Value value)
{
    for (auto& namedValue : _values) {
        if (isSameName(namedValue.name.text, name)) {
            namedValue.value = std::move(value);
            return;
        }
    }
    _values.push_back({name, std::move(value)});
}

Value const* NamedValues::find(std::string_view name) const
{
    for (auto const& namedValue : _values)
        if (isSameName(namedValue.name.text, name))
            return &namedValue.value;
    return nullptr;
}

std::string NamedValues::getText(std::string_view name) const
{
    auto const* value = find(name);
    auto const* string = value ? value->as<String>() : nullptr;
    return string ? string->text : "";
}

DateTime::DateTime(uint64_t microsecondCount, bool isInterval)
    : microseconds(microsecondCount), interval(isInterval), text(formatDateTime(microsecondCount, isInterval))
{
    if (text.text.size() != signOffset + 4)
        throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, "the date is after the year 9999");
}

DateTime::DateTime(std::string const& formatted) : DateTime(parseDateTime(formatted)) {}

bool ObjectPath::operator==(ObjectPath const& other) const
{
    return isSameName(nameSpace.text, other.nameSpace.text) && isSameName(className.text, other.className.text) &&
           keys.size() == other.keys.size() && std::all_of(keys.begin(), keys.end(), [&](auto const& key) {
               auto const* value = other.keys.find(key.name.text);
               return value && isSameKeyValue(key.value, *value);
           });
}

Context::Context()
{
    entries.set("CMPIPrincipal", std::string("root"));
}

// The function tables through which providers use the objects. Functions that are missing here are not supported.

CMPIStringFT const String::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getCharPtr = [](auto* string, auto* status) { return borrow(fromCMPI(string), status)->text.c_str(); },
};

CMPIArrayFT const Array::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getSize = [](auto* array, auto* status) { return CMPICount(borrow(fromCMPI(array), status)->values.size()); },
    .getSimpleType = [](auto* array, auto* status) { return borrow(fromCMPI(array), status)->elementType; },
    .getElementAt =
        [](auto* array, auto index, auto* status) {
            auto const& elements = fromCMPI(array).values;
            return borrowData(index < elements.size() ? &elements[index] : nullptr, CMPI_RC_ERR_NO_SUCH_PROPERTY,
                              status);
        },
    .setElementAt =
        [](auto* array, auto index, auto* value, auto valueType) {
            return callAndReturnStatus([&] { setElement(fromCMPI(array), index, value, valueType); });
        },
};

CMPIDateTimeFT const DateTime::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getBinaryFormat = [](auto* time, auto* status) { return borrow(fromCMPI(time), status)->microseconds; },
    .getStringFormat = [](auto* time, auto* status) -> CMPIString* { return borrow(fromCMPI(time).text, status); },
    .isInterval = [](auto* time, auto* status) { return CMPIBoolean(borrow(fromCMPI(time), status)->interval); },
};

CMPIObjectPathFT const ObjectPath::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .setNameSpace = [](auto* path, auto* text) { return setText(fromCMPI(path).nameSpace, text); },
    .getNameSpace = [](auto* path, auto* status) -> CMPIString* { return borrow(fromCMPI(path).nameSpace, status); },
    .setHostname = [](auto* path, auto* text) { return setText(fromCMPI(path).host, text); },
    .getHostname = [](auto* path, auto* status) -> CMPIString* { return borrow(fromCMPI(path).host, status); },
    .setClassName = [](auto* path, auto* text) { return setText(fromCMPI(path).className, text); },
    .getClassName = [](auto* path, auto* status) -> CMPIString* { return borrow(fromCMPI(path).className, status); },
    .addKey = KeyFunctions::set,
    .getKey = KeyFunctions::get,
    // A null value stands for a key that the client has left out. Like in other object managers, such a key has a name,
    // but reading its value fails.
    .getKeyAt = [](auto* path, auto index, auto* name, auto* status) -> CMPIData {
        auto const key = KeyFunctions::getAt(path, index, name, status);
        if (key.state & CMPI_nullValue)
            setStatus(status, CMPI_RC_ERR_NO_SUCH_PROPERTY);
        return key;
    },
    .getKeyCount = KeyFunctions::getCount,
    .toString = [](auto* path, auto* status) -> CMPIString* {
        setStatus(status);
        return new String(toText(fromCMPI(path)));
    },
};

CMPIInstanceFT const Instance::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getProperty = PropertyFunctions::get,
    .getPropertyAt = PropertyFunctions::getAt,
    .getPropertyCount = PropertyFunctions::getCount,
    .setProperty =
        [](auto* instance, auto* name, auto* value, auto valueType) {
            return callAndReturnStatus([&] {
                Value property(valueType, value);
                try {
                    requireStandardType(name, property.data().type);
                } catch (CimError const& error) {
                    // Providers ignore this exception and only leave out the property. Therefore, also report an error
                    // of the simulated server, so that tests fail.
                    machine::Machine::current().reportError(fromCMPI(instance).path.className.text + ": " +
                                                            error.what());
                    throw;
                }
                fromCMPI(instance).properties.set(name, std::move(property));
            });
        },
    .getObjectPath = [](auto* instance, auto* status) { return ObjectPath::clone(&fromCMPI(instance).path, status); },
};

CMPIArgsFT const Args::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .addArg = ArgumentFunctions::set,
    .getArg = ArgumentFunctions::get,
    .getArgAt = ArgumentFunctions::getAt,
    .getArgCount = ArgumentFunctions::getCount,
};

CMPIContextFT const Context::functions = {
    .ftVersion = version,
    .release = release,
    .getEntry = EntryFunctions::get,
    .getEntryAt = EntryFunctions::getAt,
    .getEntryCount = EntryFunctions::getCount,
    .addEntry = EntryFunctions::set,
};

CMPIEnumerationFT const Enumeration::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getNext =
        [](auto* enumeration, auto* status) {
            auto& self = fromCMPI(enumeration);
            auto const* object = self.next < self.objects.size() ? &self.objects[self.next++] : nullptr;
            return borrowData(object, CMPI_RC_ERR_NOT_FOUND, status);
        },
    .hasNext =
        [](auto* enumeration, auto* status) {
            auto const* self = borrow(fromCMPI(enumeration), status);
            return CMPIBoolean(self->next < self->objects.size());
        },
};

CMPISelectExpFT const SelectExp::functions = {
    .ftVersion = version,
    .release = release,
    .clone = clone,
    .getString = [](auto* expression, auto* status) -> CMPIString* {
        return borrow(fromCMPI(expression).query, status);
    },
};

CMPIResultFT const Result::functions = {
    .ftVersion = version,
    .returnData =
        [](auto* result, auto* value, auto type) {
            return callAndReturnStatus([&] { fromCMPI(result).values.emplace_back(type, value); });
        },
    .returnInstance =
        [](auto* result, auto* instance) {
            return callAndReturnStatus([&] { fromCMPI(result).values.emplace_back(Instance::fromCMPI(instance)); });
        },
    .returnObjectPath =
        [](auto* result, auto* path) {
            return callAndReturnStatus([&] { fromCMPI(result).values.emplace_back(ObjectPath::fromCMPI(path)); });
        },
    .returnDone = [](auto*) { return CMPIStatus(); },
};

} // namespace cimom
