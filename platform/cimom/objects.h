// The CIM values and objects that the object manager exchanges with providers. The classes of objects, such as
// Instance, are derived from the corresponding C structs of the CMPI standard, through which providers access them.
// Several threads may use different objects at the same time, or read the same object.
#pragma once

#include <cmpi.h>

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace cimom {

// The reason why a request failed, with its CMPI return code.
class CimError : public std::runtime_error {
public:
    explicit CimError(CMPIrc code, std::string const& message = {}) : std::runtime_error(message), _code(code) {}
    CMPIrc code() const { return _code; }

private:
    CMPIrc _code;
};

// Compares two CIM names, such as names of classes or properties. Ignores upper and lower case.
bool isSameName(std::string_view left, std::string_view right);

// Sets the status unless the pointer is null. Providers pass a null pointer if they don't need the status.
inline void setStatus(CMPIStatus* status, CMPIrc rc = CMPI_RC_OK)
{
    if (status)
        *status = {rc, nullptr};
}

// The base class of all objects that providers get from the object manager. Self is the derived class.
template <class CmpiStruct, class Self>
struct Object : CmpiStruct {
    using Struct = CmpiStruct;

    Object() : CmpiStruct{nullptr, &Self::functions} {}

    // Converts a pointer that comes from a provider. This is safe because providers get all these objects from the
    // object manager.
    static Self& fromCMPI(CmpiStruct* object) { return *static_cast<Self*>(object); }
    static Self const& fromCMPI(CmpiStruct const* object) { return *static_cast<Self const*>(object); }

    static CMPIStatus release(CmpiStruct* object)
    {
        delete &fromCMPI(object);
        return {};
    }
    static CmpiStruct* clone(CmpiStruct const* object, CMPIStatus* status)
    {
        setStatus(status);
        return new Self(fromCMPI(object));
    }
};

struct String : Object<CMPIString, String> {
    String() = default;
    String(std::string content) : text(std::move(content)) {}

    std::string text;

    static constexpr CMPIType type = CMPI_string;
    static CMPIStringFT const functions;
};

// A CIM value with its type. The default is a null value. If a value refers to an object, such as a string, all copies
// of the value share this object. The object never changes.
class Value {
public:
    Value() = default;
    // Copies the object to which `value` refers. If `value` is a null pointer, creates a null value.
    Value(CMPIType type, CMPIValue const* value);
    Value(std::string const& text) : Value(String(text)) {}
    Value(char const* text) : Value(String(text)) {}

    template <class Type, CMPIType type = Type::type>
    Value(Type object) : _data{type, CMPI_goodValue, {}}
    {
        if constexpr (type == CMPI_ARRAY)
            _data.type |= object.elementType;
        auto const owned = std::make_shared<Type>(std::move(object));
        _data.value.dataPtr.ptr = static_cast<typename Type::Struct*>(owned.get());
        _object = owned;
    }

    CMPIData const& data() const { return _data; } // valid as long as this Value exists
    CMPIData cloneData() const;                    // The caller must release the object that the result refers to.
    bool isNull() const { return (_data.state & CMPI_nullValue) != 0; }

    // Returns the object that this value refers to, or null if there is none or if it has a different type.
    template <class Type>
    Type const* as() const
    {
        bool const matches = Type::type == CMPI_ARRAY ? _data.type & CMPI_ARRAY : _data.type == Type::type;
        return matches && _object ? &Type::fromCMPI(static_cast<typename Type::Struct const*>(_data.value.dataPtr.ptr))
                                  : nullptr;
    }

private:
    CMPIData _data = {CMPI_null, CMPI_nullValue, {}};
    std::shared_ptr<void const> _object;
};

// A list of values with unique names. A value keeps its position in the list when it is replaced.
class NamedValues {
public:
    struct NamedValue {
        String name;
        Value value;
    };

    void set(std::string const& name, Value value);
    Value const* find(std::string_view name) const;
    std::string getText(std::string_view name) const; // empty if there is no string with this name

    size_t size() const { return _values.size(); }
    NamedValue const& operator[](size_t index) const { return _values[index]; }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }

private:
    std::vector<NamedValue> _values;
};

struct Array : Object<CMPIArray, Array> {
    Array(CMPIType elements, size_t size) : elementType(elements), values(size) {}

    CMPIType elementType;
    std::vector<Value> values;

    static constexpr CMPIType type = CMPI_ARRAY;
    static CMPIArrayFT const functions;
};

// A point in time, in microseconds since 1970 (UTC), or an interval.
struct DateTime : Object<CMPIDateTime, DateTime> {
    DateTime(uint64_t microsecondCount, bool isInterval);
    // Parses "yyyymmddhhmmss.mmmmmm+ooo", where "ooo" is the difference from UTC in minutes, or the interval
    // "ddddddddhhmmss.mmmmmm:000". Throws CimError if the text is invalid.
    explicit DateTime(std::string const& formatted);

    uint64_t microseconds;
    bool interval;
    String text;

    static constexpr CMPIType type = CMPI_dateTime;
    static CMPIDateTimeFT const functions;
};

struct ObjectPath : Object<CMPIObjectPath, ObjectPath> {
    ObjectPath() = default;
    ObjectPath(std::string const& itsNameSpace, std::string const& itsClassName)
        : nameSpace(itsNameSpace), className(itsClassName)
    {
    }

    String host;
    String nameSpace;
    String className;
    NamedValues keys;

    // Compares the namespaces, classes and keys of two paths, but not the hosts.
    bool operator==(ObjectPath const& other) const;

    static constexpr CMPIType type = CMPI_ref;
    static CMPIObjectPathFT const functions;
};

struct Instance : Object<CMPIInstance, Instance> {
    explicit Instance(ObjectPath itsPath) : path(std::move(itsPath)) {}

    ObjectPath path;
    NamedValues properties;

    static constexpr CMPIType type = CMPI_instance;
    static CMPIInstanceFT const functions;
};

struct Args : Object<CMPIArgs, Args> {
    NamedValues values;
    static CMPIArgsFT const functions;
};

// The context of a request. The entry "CMPIPrincipal" is the name of the user.
struct Context : Object<CMPIContext, Context> {
    Context(); // sets the user to root

    NamedValues entries;
    static CMPIContextFT const functions;
};

struct Enumeration : Object<CMPIEnumeration, Enumeration> {
    explicit Enumeration(std::vector<Value> allObjects) : objects(std::move(allObjects)) {}

    std::vector<Value> objects;
    size_t next = 0;
    static CMPIEnumerationFT const functions;
};

struct SelectExp : Object<CMPISelectExp, SelectExp> {
    explicit SelectExp(std::string const& text) : query(text) {}

    String query;
    static CMPISelectExpFT const functions;
};

// Receives the objects that a provider returns for one request, and appends them to a vector that is owned by the
// caller.
struct Result : Object<CMPIResult, Result> {
    explicit Result(std::vector<Value>& target) : values(target) {}

    std::vector<Value>& values;
    static CMPIResultFT const functions;
};

// Calls an operation for a provider and returns its status. Exceptions are converted to an error status, since they
// must not reach the provider's C interface.
template <class Operation>
CMPIStatus callAndReturnStatus(Operation const& operation)
{
    try {
        operation();
        return {};
    } catch (CimError const& error) {
        return {error.code(), new String(error.what())};
    } catch (std::exception const& error) {
        return {CMPI_RC_ERR_FAILED, new String(error.what())};
    }
}

// Calls an operation for a provider and returns its result. Returns null or zero if the operation fails. Sets the
// status like callAndReturnStatus(). The pointer to the status may be null.
template <class Operation>
auto callAndSetStatus(CMPIStatus* status, Operation const& operation)
{
    decltype(operation()) result = {};
    auto const newStatus = callAndReturnStatus([&] { result = operation(); });
    if (status)
        *status = newStatus;
    else if (newStatus.msg)
        String::release(newStatus.msg);
    return result;
}

} // namespace cimom
