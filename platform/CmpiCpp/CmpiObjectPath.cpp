#include "getters.h"

#include "host.h"

#include <array>
#include <string_view>
#include <strings.h>

namespace ZMV::CmpiCpp {

namespace {

// A request may compare thousands of paths. To make this fast, the functions below compare the strings of the object
// manager without copying them.

using NameGetter = CMPIString* (*CMPIObjectPathFT::*)(CMPIObjectPath const*, CMPIStatus*);
constexpr NameGetter hostGetter = &CMPIObjectPathFT::getHostname;
constexpr NameGetter nameSpaceGetter = &CMPIObjectPathFT::getNameSpace;
constexpr NameGetter classNameGetter = &CMPIObjectPathFT::getClassName;

char const* getName(NameGetter getter, CMPIObjectPath const* path)
{
    return getText(callCMPI(path->ft->*getter, path));
}

bool isSameName(char const* left, char const* right)
{
    return strcasecmp(left, right) == 0;
}

bool haveSameName(NameGetter getter, CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    return isSameName(getName(getter, left), getName(getter, right));
}

bool isThisHost(char const* name)
{
    std::array<char, 256> thisHost = {};
    return host::getHostName(thisHost.data(), thisHost.size() - 1) == 0 && isSameName(name, thisHost.data());
}

// Returns whether two paths have the same host. An empty host stands for the host on which this program runs.
bool haveSameHost(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    char const* const leftHost = getName(hostGetter, left);
    char const* const rightHost = getName(hostGetter, right);
    return isSameName(leftHost, rightHost) || (!*leftHost && isThisHost(rightHost)) ||
           (!*rightHost && isThisHost(leftHost));
}

bool haveSameKeys(CMPIObjectPath const* left, CMPIObjectPath const* right);

// Returns whether two paths have the same class, namespace and keys. The hosts may be different.
bool isSameInstance(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    return haveSameName(classNameGetter, left, right) && haveSameName(nameSpaceGetter, left, right) &&
           haveSameKeys(left, right);
}

bool isSameValue(CMPIData const& left, CMPIData const& right)
{
    if (left.type != right.type || ((left.state | right.state) & CMPI_nullValue))
        return false;
    switch (left.type) {
    case CMPI_string: return std::string_view(getText(left.value.string)) == getText(right.value.string);
    case CMPI_ref: // SFCB returns a null pointer for a reference that it can't parse.
        return left.value.ref && right.value.ref && isSameInstance(left.value.ref, right.value.ref) &&
               haveSameHost(left.value.ref, right.value.ref);
    }
    return CmpiData(left).str() == CmpiData(right).str();
}

// Returns the value of the key at an index, and stores the name of the key in `name`. If a client has sent a path
// without all keys, some object managers add the missing keys, but report an error when their values are read. For such
// a key, returns null.
CMPIData readKeyAt(CMPIObjectPath const* path, CMPICount index, CMPIString** name)
{
    try {
        return callCMPI(path->ft->getKeyAt, path, index, name);
    } catch (CmpiStatus const& status) {
        if (status.getRC() != CMPI_RC_ERR_NO_SUCH_PROPERTY)
            throw;
        return {CMPI_null, CMPI_nullValue, {}};
    }
}

// Returns whether the path has a key with this name and value. The search starts at the index where the key is most
// likely to be, because paths of the same class usually have their keys in the same order.
bool hasKey(CMPIObjectPath const* path, CMPICount count, CMPICount likelyIndex, char const* name, CMPIData const& value)
{
    for (CMPICount i = 0; i < count; ++i) {
        CMPIString* keyName = nullptr;
        CMPIData const keyValue = readKeyAt(path, (likelyIndex + i) % count, &keyName);
        if (isSameName(name, getText(keyName)))
            return isSameValue(value, keyValue);
    }
    return false;
}

bool haveSameKeys(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    CMPICount const count = callCMPI(left->ft->getKeyCount, left);
    if (count != callCMPI(right->ft->getKeyCount, right))
        return false;
    for (CMPICount i = 0; i < count; ++i) {
        CMPIString* name = nullptr;
        CMPIData const value = readKeyAt(left, i, &name);
        if (!hasKey(right, count, i, getText(name), value))
            return false;
    }
    return true;
}

} // namespace

bool CmpiName::operator==(CmpiName const& other) const
{
    return isSameName(c_str(), other.c_str());
}

void CmpiObjectPath::setHost(CmpiName const& host)
{
    callCMPI(_path->ft->setHostname, _path.get(), host.c_str());
}

void CmpiObjectPath::addKey(CmpiName const& name, CmpiValue const& value)
{
    callCMPI(_path->ft->addKey, _path.get(), name.c_str(), value.value(), value.type());
}

CmpiName CmpiObjectPath::getHost() const
{
    return getName(hostGetter, _path.get());
}

CmpiName CmpiObjectPath::getNameSpace() const
{
    return getName(nameSpaceGetter, _path.get());
}

CmpiName CmpiObjectPath::getClassName() const
{
    return getName(classNameGetter, _path.get());
}

CmpiData CmpiObjectPath::getKey(CmpiName const& name) const
{
    return readNamedValue(_path->ft->getKey, _path.get(), name.c_str(), CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

unsigned int CmpiObjectPath::getKeyCount() const
{
    return callCMPI(_path->ft->getKeyCount, _path.get());
}

std::pair<std::string, CmpiData> CmpiObjectPath::getKeyAt(unsigned int index) const
{
    CMPIString* name = nullptr;
    CMPIData const value = readKeyAt(_path.get(), index, &name);
    return {getText(name), CmpiData(value)};
}

bool CmpiObjectPath::operator==(CmpiObjectPath const& other) const
{
    return isSameInstance(_path.get(), other._path.get()) && haveSameName(hostGetter, _path.get(), other._path.get());
}

bool CmpiObjectPath::empty() const
{
    return !*getName(classNameGetter, _path.get()) && !*getName(nameSpaceGetter, _path.get()) &&
           !*getName(hostGetter, _path.get()) && getKeyCount() == 0;
}

bool CmpiObjectPath::classPathIsA(CmpiBroker const& broker, std::string const& className) const
{
    return callCMPI(broker.toCMPI()->eft->classPathIsA, broker.toCMPI(), _path.get(), className.c_str());
}

std::string CmpiObjectPath::str() const
{
    // A client can send a path of any length, but SFCB's toString writes the text to a buffer of 4096 bytes without
    // checking its length. Therefore, build the text here first, and call toString only for short paths. All values are
    // in quotation marks, so that this text is at least as long as SFCB's.
    constexpr size_t maxLengthForToString = 4000;
    std::string text = getNameSpace().str() + ":" + getClassName().str();
    for (unsigned int i = 0; i < getKeyCount(); ++i) {
        auto const [name, value] = getKeyAt(i);
        text += (i ? "," : ".") + name + "=\"" + value.str() + "\"";
    }
    if (text.size() > maxLengthForToString)
        return text;
    CmpiHandle<CMPIString> const standardText(callCMPI(_path->ft->toString, _path.get()));
    return getText(standardText.get());
}

} // namespace ZMV::CmpiCpp
