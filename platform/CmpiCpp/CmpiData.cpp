#include "getters.h"

namespace ZMV::CmpiCpp {

namespace {

// Expands the macro X once for each CIM type of Booleans and numbers. The arguments of X are the corresponding C++
// type, and the member of CMPIValue that contains the value. This member has the same name as the CIM type.
#define CMPICPP_FOR_EACH_SCALAR(X)                                                                                     \
    X(bool, boolean)                                                                                                   \
    X(unsigned char, uint8)                                                                                            \
    X(signed char, sint8)                                                                                              \
    X(unsigned short, uint16)                                                                                          \
    X(short, sint16)                                                                                                   \
    X(unsigned int, uint32)                                                                                            \
    X(int, sint32)                                                                                                     \
    X(unsigned long, uint64)                                                                                           \
    X(long, sint64)                                                                                                    \
    X(float, real32)                                                                                                   \
    X(double, real64)

// Expands a macro for two more C++ types. They aren't in CMPICPP_FOR_EACH_SCALAR, because that macro must contain each
// CIM type only once: it is also used for the cases of switch statements.
#define CMPICPP_FOR_EACH_ALIAS(X)                                                                                      \
    X(unsigned long long, uint64)                                                                                      \
    X(long long, sint64)

// Describes how CmpiData::as() converts a CIM value to a C++ type. "type" is the CIM type that the value must have.
template <class Type>
struct Converter;

#define CMPICPP_DEFINE_CONVERTER(Type, member)                                                                         \
    template <>                                                                                                        \
    struct Converter<Type> {                                                                                           \
        static constexpr CMPIType type = CMPI_##member;                                                                \
        static Type read(CMPIValue const& value) { return value.member; }                                              \
    };
CMPICPP_FOR_EACH_SCALAR(CMPICPP_DEFINE_CONVERTER)
CMPICPP_FOR_EACH_ALIAS(CMPICPP_DEFINE_CONVERTER)

template <>
struct Converter<std::string> {
    static constexpr CMPIType type = CMPI_string;
    static std::string read(CMPIValue const& value) { return getText(value.string); }
};

template <class Type, class Object, CMPIType code, Object* CMPIValue::*member>
struct ObjectConverter {
    static constexpr CMPIType type = code;
    static Type read(CMPIValue const& value) { return Type(CmpiHandle<Object>::clone(value.*member)); }
};
template <>
struct Converter<CmpiObjectPath> : ObjectConverter<CmpiObjectPath, CMPIObjectPath, CMPI_ref, &CMPIValue::ref> {
};
template <>
struct Converter<CmpiInstance> : ObjectConverter<CmpiInstance, CMPIInstance, CMPI_instance, &CMPIValue::inst> {
};
template <>
struct Converter<CmpiDateTime> : ObjectConverter<CmpiDateTime, CMPIDateTime, CMPI_dateTime, &CMPIValue::dateTime> {
};
template <> // The type of the array's elements doesn't matter.
struct Converter<CmpiArray> : ObjectConverter<CmpiArray, CMPIArray, CMPI_ARRAY, &CMPIValue::array> {
};

// Calls a function with the pointer to the object that a value refers to, for example a string. The function can change
// the pointer. Does nothing if the value doesn't refer to an object.
template <class Function>
void applyToReferencedObject(CMPIData& data, Function function)
{
    if (data.state & CMPI_nullValue)
        return;
    if (data.type & CMPI_ARRAY)
        return function(data.value.array);
    switch (data.type) {
    case CMPI_string: return function(data.value.string);
    case CMPI_ref: return function(data.value.ref);
    case CMPI_instance: return function(data.value.inst);
    case CMPI_dateTime: return function(data.value.dateTime);
    }
}

// Returns whether a value, or an element of an array, has no object although it isn't marked as null. SFCB returns such
// values if a client has sent a reference that SFCB can't parse, for example because a key contains a quotation mark.
// An array with such an element must not be copied, because SFCB would crash.
bool lacksObject(CMPIData value)
{
    bool result = false;
    applyToReferencedObject(value, [&result]<class Object>(Object const* object) {
        result = !object;
        if constexpr (std::is_same_v<Object, CMPIArray>)
            for (CMPICount i = 0; !result && i < callCMPI(object->ft->getSize, object); ++i)
                result = lacksObject(callCMPI(object->ft->getElementAt, object, i));
    });
    return result;
}

std::string toText(bool value)
{
    return value ? "true" : "false";
}

template <class Number>
std::string toText(Number value)
{
    return std::to_string(value);
}

std::string toText(CmpiArray const& array)
{
    std::string text = "{";
    for (unsigned int i = 0; i < array.getSize(); ++i)
        text += (i ? ", " : "") + array.getElementAt(i).str();
    return text + "}";
}

} // namespace

#define CMPICPP_DEFINE_CONSTRUCTOR(Type, member)                                                                       \
    CmpiValue::CmpiValue(Type value) : _type(CMPI_##member)                                                            \
    {                                                                                                                  \
        _value.member = value;                                                                                         \
    }
CMPICPP_FOR_EACH_SCALAR(CMPICPP_DEFINE_CONSTRUCTOR)
CMPICPP_FOR_EACH_ALIAS(CMPICPP_DEFINE_CONSTRUCTOR)

CmpiValue::CmpiValue(char const* text) : _type(CMPI_chars), _null(!text)
{
    _value.chars = const_cast<char*>(text);
}

CmpiValue::CmpiValue(std::string const& text) : CmpiValue(text.c_str()) {}

CmpiValue::CmpiValue(CmpiObjectPath const& reference) : _type(CMPI_ref)
{
    _value.ref = reference.toCMPI();
}

CmpiValue::CmpiValue(CmpiInstance const& instance) : _type(CMPI_instance)
{
    _value.inst = instance.toCMPI();
}

CmpiValue::CmpiValue(CmpiDateTime const& time) : _type(CMPI_dateTime)
{
    _value.dateTime = time.toCMPI();
}

CmpiValue::CmpiValue(CmpiArray const& array)
    : _type(CMPI_ARRAY | callCMPI(array.toCMPI()->ft->getSimpleType, array.toCMPI()))
{
    _value.array = array.toCMPI();
}

CmpiValue::CmpiValue(CmpiData const& data) : _type(data.getType()), _value(data.toCMPI().value), _null(data.isNull())
{
    // All texts are passed as CMPI_chars, see makeCmpiArray().
    if (_type == CMPI_string && !_null) {
        _type = CMPI_chars;
        _value.chars = const_cast<char*>(callCMPI(_value.string->ft->getCharPtr, _value.string));
    }
}

CmpiData::CmpiData()
{
    _data.state = CMPI_nullValue;
}

CmpiData::CmpiData(CMPIData const& data) : _data(data)
{
    if (lacksObject(data))
        _data.state |= CMPI_nullValue;
    applyToReferencedObject(_data, []<class Object>(Object*& object) { object = CmpiHandle<Object>::clone(object); });
    takeOwnership();
}

CmpiData::CmpiData(CmpiArray const& array)
    : CmpiData(CMPIData{CmpiValue(array).type(), CMPI_goodValue, *CmpiValue(array).value()})
{
}

CmpiData CmpiData::adopt(CMPIData const& owned)
{
    CmpiData data;
    data._data = owned;
    data.takeOwnership();
    return data;
}

void CmpiData::takeOwnership()
{
    applyToReferencedObject(_data, [this](auto* object) {
        _object = {object, [](auto* unusedObject) { unusedObject->ft->release(unusedObject); }};
    });
}

template <class T>
T CmpiData::as() const
{
    constexpr CMPIType expectedType = Converter<T>::type;
    if (isNull())
        throw CmpiStatus(CMPI_RC_ERR_TYPE_MISMATCH, "null value");
    if (expectedType == CMPI_ARRAY ? !isArray() : getType() != expectedType)
        throw CmpiStatus(CMPI_RC_ERR_TYPE_MISMATCH, typeToString(getType()) + (isArray() ? " array" : " value"));
    return Converter<T>::read(_data.value);
}

#define CMPICPP_INSTANTIATE(Type, member) template Type CmpiData::as<Type>() const;
CMPICPP_FOR_EACH_SCALAR(CMPICPP_INSTANTIATE)
CMPICPP_FOR_EACH_ALIAS(CMPICPP_INSTANTIATE)
template std::string CmpiData::as<std::string>() const;
template CmpiObjectPath CmpiData::as<CmpiObjectPath>() const;
template CmpiInstance CmpiData::as<CmpiInstance>() const;
template CmpiDateTime CmpiData::as<CmpiDateTime>() const;
template CmpiArray CmpiData::as<CmpiArray>() const;

std::string CmpiData::str() const
{
    if (isNull())
        return "null";
    if (isArray())
        return toText(as<CmpiArray>());
    switch (getType()) {
    case CMPI_string: return as<std::string>();
    case CMPI_dateTime: return as<CmpiDateTime>().str();
    case CMPI_ref: return as<CmpiObjectPath>().str();
    case CMPI_instance: return as<CmpiInstance>().getPath().str();
    case CMPI_char16: return std::to_string(_data.value.char16);
#define CMPICPP_CASE_TEXT(Type, member)                                                                                \
    case CMPI_##member: return toText(static_cast<Type>(_data.value.member));
        CMPICPP_FOR_EACH_SCALAR(CMPICPP_CASE_TEXT)
    }
    return typeToString(getType());
}

std::string CmpiData::typeToString(unsigned short type)
{
    switch (type & ~CMPI_ARRAY) {
#define CMPICPP_CASE_NAME(Type, member)                                                                                \
    case CMPI_##member: return #member;
        CMPICPP_FOR_EACH_SCALAR(CMPICPP_CASE_NAME)
    case CMPI_char16: return "char16";
    case CMPI_chars:
    case CMPI_string: return "string";
    case CMPI_dateTime: return "datetime";
    case CMPI_ref: return "reference";
    case CMPI_instance: return "instance";
    }
    return "unknown";
}

} // namespace ZMV::CmpiCpp
