// The CIM values that the object manager exchanges with its plug-ins: plain C++ values, each with the C face by which
// plug-ins know it. Different objects may be used on different threads, and one that nobody changes on several.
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

// Why a request failed.
class CimError : public std::runtime_error {
public:
    explicit CimError(CMPIrc code, std::string const& message = {}) : std::runtime_error(message), _code(code) {}
    CMPIrc code() const { return _code; }

private:
    CMPIrc _code;
};

// CIM names are compared without regard to letter case.
bool sameName(std::string_view left, std::string_view right);

inline void report(CMPIStatus* status, CMPIrc rc = CMPI_RC_OK)
{
    if (status)
        *status = {rc, nullptr};
}

// The base of them all. Plug-ins get every object from here, so a face always has its object behind it.
template <class CFace, class Self>
struct Object : CFace {
    using Face = CFace;

    Object() : CFace{nullptr, &Self::functions} {}

    static Self& of(CFace* face) { return *static_cast<Self*>(face); }
    static Self const& of(CFace const* face) { return *static_cast<Self const*>(face); }

    static CMPIStatus release(CFace* face)
    {
        delete &of(face);
        return {};
    }
    static CFace* clone(CFace const* face, CMPIStatus* status)
    {
        report(status);
        return new Self(of(face));
    }
};

struct String : Object<CMPIString, String> {
    String() = default;
    String(std::string content) : text(std::move(content)) {}

    std::string text;

    static constexpr CMPIType type = CMPI_string;
    static CMPIStringFT const functions;
};

// A value with its type, null unless told otherwise. Copies share the object they refer to, which is never changed.
class Value {
public:
    Value() = default;
    Value(CMPIType type, CMPIValue const* value); // a copy; null for a null pointer
    Value(std::string const& text) : Value(String(text)) {}
    Value(char const* text) : Value(String(text)) {}

    template <class Referred, CMPIType type = Referred::type>
    Value(Referred object) : _data{type, CMPI_goodValue, {}}
    {
        if constexpr (type == CMPI_ARRAY)
            _data.type |= object.elementType;
        auto const owned = std::make_shared<Referred>(std::move(object));
        _data.value.dataPtr = static_cast<typename Referred::Face*>(owned.get());
        _object = owned;
    }

    CMPIData const& data() const { return _data; } // good as long as the value
    CMPIData handOver() const;                     // a copy for someone who will release it
    bool isNull() const { return (_data.state & CMPI_nullValue) != 0; }

    // The object referred to; null when there is none or one of another type.
    template <class Referred>
    Referred const* as() const
    {
        bool const matches = Referred::type == CMPI_ARRAY ? _data.type & CMPI_ARRAY : _data.type == Referred::type;
        return matches && _object ? &Referred::of(static_cast<typename Referred::Face const*>(_data.value.dataPtr))
                                  : nullptr;
    }

private:
    CMPIData _data = {CMPI_null, CMPI_nullValue, {}};
    std::shared_ptr<void const> _object;
};

// Values by name, in the order in which the names were set first.
class Members {
public:
    struct Member {
        String name;
        Value value;
    };

    void set(std::string const& name, Value value);
    Value const* find(std::string_view name) const;
    std::string text(std::string_view name) const; // of a string; empty for anything else

    size_t size() const { return _members.size(); }
    Member const& operator[](size_t index) const { return _members[index]; }
    auto begin() const { return _members.begin(); }
    auto end() const { return _members.end(); }

private:
    std::vector<Member> _members;
};

struct Array : Object<CMPIArray, Array> {
    Array(CMPIType elements, size_t size)
        : elementType(elements == CMPI_chars ? CMPIType(CMPI_string) : elements), values(size)
    {
    }

    CMPIType elementType;
    std::vector<Value> values;

    static constexpr CMPIType type = CMPI_ARRAY;
    static CMPIArrayFT const functions;
};

// A moment in UTC, counted from 1970, or an interval.
struct DateTime : Object<CMPIDateTime, DateTime> {
    DateTime(uint64_t count, bool isInterval);     // of microseconds
    explicit DateTime(std::string const& written); // yyyymmddhhmmss.mmmmmm+ooo or ddddddddhhmmss.mmmmmm:000

    uint64_t microseconds;
    bool interval;
    String text;

    static constexpr CMPIType type = CMPI_dateTime;
    static CMPIDateTimeFT const functions;
};

struct ObjectPath : Object<CMPIObjectPath, ObjectPath> {
    ObjectPath() = default;
    ObjectPath(std::string const& space, std::string const& name) : nameSpace(space), className(name) {}

    String host;
    String nameSpace;
    String className;
    Members keys;

    // The same instance of this host.
    bool operator==(ObjectPath const& other) const;

    static constexpr CMPIType type = CMPI_ref;
    static CMPIObjectPathFT const functions;
};

struct Instance : Object<CMPIInstance, Instance> {
    explicit Instance(ObjectPath itsPath) : path(std::move(itsPath)) {}

    ObjectPath path;
    Members properties;

    static constexpr CMPIType type = CMPI_instance;
    static CMPIInstanceFT const functions;
};

struct Args : Object<CMPIArgs, Args> {
    Members values;
    static CMPIArgsFT const functions;
};

struct Context : Object<CMPIContext, Context> {
    Context(); // of a request by root

    Members entries;
    static CMPIContextFT const functions;
};

struct Enumeration : Object<CMPIEnumeration, Enumeration> {
    explicit Enumeration(std::vector<Value> answer) : objects(std::move(answer)) {}

    std::vector<Value> objects;
    size_t next = 0;
    static CMPIEnumerationFT const functions;
};

struct SelectExp : Object<CMPISelectExp, SelectExp> {
    explicit SelectExp(std::string const& text) : query(text) {}

    String query;
    static CMPISelectExpFT const functions;
};

// Where a plug-in puts its answers, for the time of one request.
struct Result : Object<CMPIResult, Result> {
    explicit Result(std::vector<Value>& collected) : answers(collected) {}

    std::vector<Value>& answers;
    static CMPIResultFT const functions;
};

// Runs an operation for a plug-in, to which nothing may be thrown.
template <class Operation>
CMPIStatus outcomeOf(Operation const& operation)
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

// The same for an operation with a result, which is null or zero after a failure.
template <class Operation>
auto resultOf(CMPIStatus* status, Operation const& operation)
{
    decltype(operation()) result = {};
    auto const outcome = outcomeOf([&] { result = operation(); });
    if (status)
        *status = outcome;
    else if (outcome.msg)
        String::release(outcome.msg);
    return result;
}

} // namespace cimom
