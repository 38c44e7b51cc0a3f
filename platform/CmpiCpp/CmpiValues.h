// The CIM data types. A copy of a value is independent of the original, remains valid after the end of the request, and
// can be used on another thread. The exceptions are CmpiBroker, CmpiContext and CmpiValue, which only refer to data
// that they don't own. The functions throw CmpiStatus on failure.
//
// Constructors with a pointer to a non-const object take ownership of it. The pointers that toCMPI() returns stay owned
// by the C++ object.
#pragma once

#include "CmpiBroker.h"
#include "CmpiStatus.h"
#include "cmpi.h"

#include <cstdint>
#include <ctime>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

namespace ZMV::CmpiCpp {

class CmpiArray;
class CmpiData;
class CmpiDateTime;
class CmpiInstance;
class CmpiObjectPath;

// Owns a CMPI object. The object is released by the destructor. A copy of the handle owns a copy of the object.
template <class Object>
class CmpiHandle {
public:
    CmpiHandle() = default;
    explicit CmpiHandle(Object* owned) : _object(owned) {}
    CmpiHandle(CmpiHandle const& other) : _object(clone(other._object)) {}
    CmpiHandle(CmpiHandle&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    CmpiHandle& operator=(CmpiHandle other) noexcept
    {
        std::swap(_object, other._object);
        return *this;
    }
    ~CmpiHandle()
    {
        if (_object)
            _object->ft->release(_object);
    }

    // Gives up the ownership of the object, and returns the object.
    Object* release() { return std::exchange(_object, nullptr); }

    static Object* clone(Object const* object) { return object ? callCMPI(object->ft->clone, object) : nullptr; }

    Object* get() const { return _object; }
    Object* operator->() const { return _object; }
    explicit operator bool() const { return _object != nullptr; }

private:
    Object* _object = nullptr;
};

// The name of a class, a property or another CIM element. Names that differ only in upper and lower case are equal.
class CmpiName {
public:
    CmpiName() = default;
    CmpiName(char const* name) : _name(name ? name : "") {}
    CmpiName(std::string name) : _name(std::move(name)) {}

    bool operator==(CmpiName const& other) const;
    bool empty() const { return _name.empty(); }
    std::string const& str() const { return _name; }
    char const* c_str() const { return _name.c_str(); }

private:
    std::string _name;
};

std::ostream& operator<<(std::ostream& stream, CmpiName const& name);

// A reference to the context of a request, which is owned by the object manager. It is valid until the end of the
// request. A context that was prepared for another thread is valid until that thread ends.
class CmpiContext {
public:
    explicit CmpiContext(CMPIContext const* context) : _context(context) {}
    CMPIContext const* toCMPI() const { return _context; }

    CmpiData getEntry(std::string const& name) const;
    void addEntry(std::string const& name, bool value);

private:
    CMPIContext const* _context;
};

// The type of parameters that contain a new value for a property, a key, an argument or an array element. Don't store a
// CmpiValue, because it may refer to an object of the caller.
//
// The C++ type of the constructor's argument determines the CIM type. For example, cast a number to uint16_t if the
// property has the type uint16.
class CmpiValue {
public:
    CmpiValue(bool value);
    CmpiValue(unsigned char value);
    CmpiValue(signed char value);
    CmpiValue(unsigned short value);
    CmpiValue(short value);
    CmpiValue(unsigned int value);
    CmpiValue(int value);
    CmpiValue(unsigned long value);
    CmpiValue(long value);
    CmpiValue(unsigned long long value);
    CmpiValue(long long value);
    CmpiValue(float value);
    CmpiValue(double value);
    CmpiValue(char const* text);
    CmpiValue(std::string const& text);
    CmpiValue(CmpiObjectPath const& reference);
    CmpiValue(CmpiInstance const& instance);
    CmpiValue(CmpiDateTime const& time);
    CmpiValue(CmpiArray const& array);
    CmpiValue(CmpiData const& data);

    CMPIType type() const { return _type; }
    // For CMPI_chars, CMPI expects a pointer to the text itself instead of a pointer to a CMPIValue.
    CMPIValue const* value() const
    {
        return _null ? nullptr : _type == CMPI_chars ? reinterpret_cast<CMPIValue const*>(_value.chars) : &_value;
    }

private:
    CMPIType _type;
    CMPIValue _value = {};
    bool _null = false;
};

// A value that has been read from a property, a key, an argument or an array element.
class CmpiData {
public:
    CmpiData(); // creates a null value without a type
    explicit CmpiData(CMPIData const& data);
    CmpiData(CmpiArray const& array); // for CmpiMethodResult::deliver(), which has no overload for arrays
    // Takes ownership of the object that the data refers to. The constructors copy this object instead.
    static CmpiData adopt(CMPIData const& owned);

    unsigned short getType() const { return _data.type; } // The bit CMPI_ARRAY is set if this is an array.
    bool isArray() const { return (_data.type & CMPI_ARRAY) != 0; }
    bool isNull() const { return (_data.state & CMPI_nullValue) != 0; }

    // Returns the value as bool, a fixed-width integer, float, double, std::string, CmpiObjectPath, CmpiInstance,
    // CmpiDateTime or CmpiArray. The type must match exactly: uint16 can't be read as uint32_t. If the type is
    // different or the value is null, throws CmpiStatus with the code CMPI_RC_ERR_TYPE_MISMATCH.
    template <class T>
    T as() const;

    std::string str() const; // Returns the value as readable text, or "null".
    CMPIData const& toCMPI() const { return _data; }
    // Returns the CIM name of a type, such as "uint16". For an array, returns the name of the element type.
    static std::string typeToString(unsigned short type);

private:
    void takeOwnership();

    CMPIData _data = {};
    std::shared_ptr<void const> _object; // the object that _data refers to, if any
};

class CmpiObjectPath {
public:
    explicit CmpiObjectPath(CMPIObjectPath* owned) : _path(owned) {}

    void setHost(CmpiName const& host);
    void addKey(CmpiName const& name, CmpiValue const& value); // The keys keep the order in which they are added.

    CmpiName getHost() const;
    CmpiName getNameSpace() const;
    CmpiName getClassName() const;
    CmpiData getKey(CmpiName const& name) const; // throws CMPI_RC_ERR_NO_SUCH_PROPERTY if the key is missing
    unsigned int getKeyCount() const;
    // Returns the name and the value of a key. The value is null if the client has left out the key.
    std::pair<std::string, CmpiData> getKeyAt(unsigned int index) const;

    // Compares the host, the namespace, the class and the keys. The order of the keys, and upper and lower case of
    // names, don't matter. Keys that are references are compared in the same way, with one difference: if a
    // reference has no host, it refers to the host on which this program runs.
    bool operator==(CmpiObjectPath const& other) const;
    // Returns whether the host, the namespace, the class and the keys are all missing. An empty path means that no
    // object was found.
    bool empty() const;
    // Returns whether the class of this path is the given class or a subclass of it.
    bool classPathIsA(CmpiBroker const& broker, std::string const& className) const;

    // Returns the path in the form //host/namespace:Class.Key="value",... without white space. The string can be
    // stored to identify the instance, because it is unique and stays the same after a restart. If the string is longer
    // than about 4000 characters, it has no host, and special characters such as white space and quotation marks aren't
    // escaped.
    std::string str() const;

    CMPIObjectPath* toCMPI() const { return _path.get(); }

private:
    CmpiHandle<CMPIObjectPath> _path;
};

class CmpiInstance {
public:
    explicit CmpiInstance(CMPIInstance* owned, CmpiName className = {})
        : _instance(owned), _className(std::move(className))
    {
    }

    // Adds a property. If the property already exists, changes its value and keeps its position.
    //
    // Does nothing if the object manager refuses the property, for example because the MOF files declare another type.
    // Otherwise, a single property could prevent all instances or alerts of a class.
    void addProperty(CmpiName const& name, CmpiValue const& value);
    CmpiData getProperty(CmpiName const& name) const; // throws CMPI_RC_ERR_NOT_FOUND if the property is missing
    unsigned int getPropertyCount() const;
    std::pair<std::string, CmpiData> getPropertyAt(unsigned int index) const;
    CmpiObjectPath getPath() const; // in SFCB, throws CMPI_RC_ERR_INVALID_CLASS if no MOF file declares the class
    CmpiName getClassName() const;

    CMPIInstance* toCMPI() const { return _instance.get(); }

private:
    CmpiHandle<CMPIInstance> _instance;
    // The name of the class if makeCmpiInstance() has created the instance, otherwise empty. The name is stored because
    // getPath() fails in SFCB if no MOF file declares the class.
    CmpiName _className;
};

// An array whose size can't change. Elements are null until they are set.
class CmpiArray {
public:
    explicit CmpiArray(CMPIArray* owned) : _array(owned) {}

    unsigned int getSize() const;
    CmpiData getElementAt(unsigned int index) const;
    void setElementAt(unsigned int index, CmpiValue const& value);

    CMPIArray* toCMPI() const { return _array.get(); }

private:
    CmpiHandle<CMPIArray> _array;
};

class CmpiDateTime {
public:
    explicit CmpiDateTime(CMPIDateTime* owned) : _time(owned) {}

    time_t getTimeT() const; // in seconds since 1970, or the length of the interval in seconds
    bool isInterval() const;
    // Returns the date and time in UTC as "yyyymmddhhmmss.mmmmmm+000", or the interval as "ddddddddhhmmss.mmmmmm:000".
    std::string str() const;

    CMPIDateTime* toCMPI() const { return _time.get(); }

private:
    CmpiHandle<CMPIDateTime> _time;
};

class CmpiArgs {
public:
    explicit CmpiArgs(CMPIArgs* owned) : _args(owned) {}

    void addArg(CmpiName const& name, CmpiValue const& value);
    CmpiData getArg(std::string const& name) const; // throws CMPI_RC_ERR_NO_SUCH_PROPERTY if the argument is missing
    unsigned int getArgCount() const;
    std::pair<std::string, CmpiData> getArgAt(unsigned int index) const;

    CMPIArgs* toCMPI() const { return _args.get(); }

private:
    CmpiHandle<CMPIArgs> _args;
};

class CmpiEnumeration {
public:
    explicit CmpiEnumeration(CMPIEnumeration* owned) : _enumeration(owned) {}

    bool hasNext() const;
    CmpiData getNext();

private:
    CmpiHandle<CMPIEnumeration> _enumeration;
};

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker); // returns an empty path
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className,
                                  CmpiName const& host);
// Returns an instance that has a path, but no properties yet.
CmpiInstance makeCmpiInstance(CmpiBroker const& broker, CmpiObjectPath const& path);
CmpiArray makeCmpiArray(CmpiBroker const& broker, int size, unsigned short elementType);
CmpiArgs makeCmpiArgs(CmpiBroker const& broker);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, time_t secondsSinceEpoch);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, unsigned long long microseconds, bool interval);
// Parses a string with the format that CmpiDateTime::str() returns. The string can also contain a local time, with its
// difference from UTC instead of "+000".
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, std::string const& text);
CmpiDateTime makeCurrentDateTime(CmpiBroker const& broker);

} // namespace ZMV::CmpiCpp
