// CIM values. All of them are values in the C++ sense: a copy is independent of its origin and of the request that made
// it, and may be used on another thread. A failed read, conversion or creation throws CmpiStatus.
//
// A constructor that takes a raw pointer without const takes over the object; toCMPI() lends it.
#pragma once

#include "CmpiStatus.h"
#include "cmpi.h"

#include <cstdint>
#include <ctime>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

namespace CmpiCpp {

class CmpiArray;
class CmpiData;
class CmpiDateTime;
class CmpiInstance;
class CmpiObjectPath;

// Owns one object of the object manager: released at the end of its scope, cloned when copied.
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

    static Object* clone(Object const* object) { return object ? callCMPI(object->ft->clone, object) : nullptr; }

    Object* get() const { return _object; }
    Object* operator->() const { return _object; }
    explicit operator bool() const { return _object != nullptr; }

private:
    Object* _object = nullptr;
};

// A CIM name: compared without regard to letter case.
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

// The object manager's handle; cheap to make anew for every call.
class CmpiBroker {
public:
    explicit CmpiBroker(CMPIBroker const* broker) : _broker(broker) {}
    CMPIBroker const* toCMPI() const { return _broker; }

private:
    CMPIBroker const* _broker;
};

// The context of a request, borrowed from the object manager; good as long as the request, or as long as the attached
// thread for which it was prepared.
class CmpiContext {
public:
    explicit CmpiContext(CMPIContext const* context) : _context(context) {}
    CMPIContext const* toCMPI() const { return _context; }

    CmpiData getEntry(std::string const& name) const;
    void addEntry(std::string const& name, bool value);

private:
    CMPIContext const* _context;
};

// What a property, a key, an argument or an array element is given, good for the length of that call. The C++ type
// alone decides the CIM type: cast to the exact one.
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
    CMPIValue const* value() const { return _null ? nullptr : &_value; }

private:
    CMPIType _type;
    CMPIValue _value = {};
    bool _null = false;
};

// A value that was read.
class CmpiData {
public:
    CmpiData();                                   // null, of no type
    explicit CmpiData(CMPIData const& data);      // a copy of the value
    CmpiData(CmpiArray const& array);             // a copy; the form in which methods deliver arrays
    static CmpiData adopt(CMPIData const& owned); // takes over the value

    unsigned short getType() const { return _data.type; } // CMPI_ARRAY included
    bool isArray() const { return (_data.type & CMPI_ARRAY) != 0; }
    bool isNull() const { return (_data.state & CMPI_nullValue) != 0; }

    // T: bool, the fixed-width integers, float, double, std::string, CmpiObjectPath, CmpiInstance, CmpiDateTime or
    // CmpiArray. Only the exact CIM type converts; another type or a null value throws code 13.
    template <class T>
    T as() const;

    std::string str() const; // readable text; "null" when null
    CMPIData const& toCMPI() const { return _data; }
    static std::string typeToString(unsigned short type); // "uint16", "string", ...: the element type of an array

private:
    void own();

    CMPIData _data = {};
    std::shared_ptr<void const> _object; // what _data points to
};

class CmpiObjectPath {
public:
    explicit CmpiObjectPath(CMPIObjectPath* owned) : _path(owned) {}

    void setHost(CmpiName const& host);
    void addKey(CmpiName const& name, CmpiValue const& value); // keys keep the order of the calls

    CmpiName getHost() const;
    CmpiName getNameSpace() const;
    CmpiName getClassName() const;
    CmpiData getKey(CmpiName const& name) const; // throws code 12 when absent
    unsigned int getKeyCount() const;
    std::pair<std::string, CmpiData> getKeyAt(unsigned int index) const;

    // Same namespace, class, host and keys: names without regard to letter case, keys without regard to order,
    // reference keys in depth, where a missing host is this host.
    bool operator==(CmpiObjectPath const& other) const;
    bool empty() const; // neither namespace, class, host nor keys: the answer "no such end"
    bool classPathIsA(CmpiBroker const& broker, std::string const& className) const;

    // //host/namespace:Class.Key="value",... without white space, distinct for each instance, the same after a restart.
    std::string str() const;

    CMPIObjectPath* toCMPI() const { return _path.get(); }

private:
    CmpiHandle<CMPIObjectPath> _path;
};

class CmpiInstance {
public:
    explicit CmpiInstance(CMPIInstance* owned) : _instance(owned) {}

    void addProperty(CmpiName const& name, CmpiValue const& value); // replaces a property of that name, in its place
    CmpiData getProperty(CmpiName const& name) const;               // throws code 6 when absent
    unsigned int getPropertyCount() const;
    std::pair<std::string, CmpiData> getPropertyAt(unsigned int index) const;
    CmpiObjectPath getPath() const;
    CmpiName getClassName() const;

    CMPIInstance* toCMPI() const { return _instance.get(); }

private:
    CmpiHandle<CMPIInstance> _instance;
};

// Elements that were never set are null.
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

    time_t getTimeT() const; // seconds since the epoch, or of the interval
    bool isInterval() const;
    std::string str() const; // yyyymmddhhmmss.mmmmmm+000 or ddddddddhhmmss.mmmmmm:000

    CMPIDateTime* toCMPI() const { return _time.get(); }

private:
    CmpiHandle<CMPIDateTime> _time;
};

class CmpiArgs {
public:
    explicit CmpiArgs(CMPIArgs* owned) : _args(owned) {}

    void addArg(CmpiName const& name, CmpiValue const& value);
    CmpiData getArg(std::string const& name) const; // throws code 12 when absent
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

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker); // the empty path
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className,
                                  CmpiName const& host);
CmpiInstance makeCmpiInstance(CmpiBroker const& broker, CmpiObjectPath const& path); // without properties
CmpiArray makeCmpiArray(CmpiBroker const& broker, int size, unsigned short elementType);
CmpiArgs makeCmpiArgs(CmpiBroker const& broker);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, time_t secondsSinceEpoch);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, unsigned long long microseconds, bool interval);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, std::string const& text); // the form of CmpiDateTime::str()
CmpiDateTime makeCurrentDateTime(CmpiBroker const& broker);

} // namespace CmpiCpp
