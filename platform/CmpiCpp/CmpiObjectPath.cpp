#include "getters.h"

#include "host.h"

#include <array>
#include <string_view>
#include <strings.h>

namespace CmpiCpp {

namespace {

// Collections compare thousands of paths for one request, so names and texts are compared where they lie.

using NameGetter = CMPIString* (*CMPIObjectPathFT::*)(CMPIObjectPath const*, CMPIStatus*);
constexpr NameGetter hostOf = &CMPIObjectPathFT::getHostname;
constexpr NameGetter nameSpaceOf = &CMPIObjectPathFT::getNameSpace;
constexpr NameGetter classOf = &CMPIObjectPathFT::getClassName;

char const* get(NameGetter name, CMPIObjectPath const* path)
{
    return textOf(callCMPI(path->ft->*name, path));
}

bool sameName(char const* left, char const* right)
{
    return strcasecmp(left, right) == 0;
}

bool same(NameGetter name, CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    return sameName(get(name, left), get(name, right));
}

bool isThisHost(char const* name)
{
    std::array<char, 256> thisHost = {};
    return host::getHostName(thisHost.data(), thisHost.size() - 1) == 0 && sameName(name, thisHost.data());
}

bool sameHostOfKeys(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    char const* const one = get(hostOf, left);
    char const* const other = get(hostOf, right);
    return sameName(one, other) || (!*one && isThisHost(other)) || (!*other && isThisHost(one));
}

bool sameKeys(CMPIObjectPath const* left, CMPIObjectPath const* right);

bool sameInstance(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    return same(classOf, left, right) && same(nameSpaceOf, left, right) && sameKeys(left, right);
}

bool sameValue(CMPIData const& left, CMPIData const& right)
{
    if (left.type != right.type || ((left.state | right.state) & CMPI_nullValue))
        return false;
    switch (left.type) {
    case CMPI_string: return std::string_view(textOf(left.value.string)) == textOf(right.value.string);
    case CMPI_ref:
        return sameInstance(left.value.ref, right.value.ref) && sameHostOfKeys(left.value.ref, right.value.ref);
    }
    return CmpiData(left).str() == CmpiData(right).str();
}

// The search begins at the key's place in the other path: two paths of one class mostly name their keys in one order.
bool hasKey(CMPIObjectPath const* path, CMPICount count, CMPICount place, char const* name, CMPIData const& value)
{
    for (CMPICount i = 0; i < count; ++i) {
        CMPIString* candidate = nullptr;
        CMPIData const found = callCMPI(path->ft->getKeyAt, path, (place + i) % count, &candidate);
        if (sameName(name, textOf(candidate)))
            return sameValue(value, found);
    }
    return false;
}

bool sameKeys(CMPIObjectPath const* left, CMPIObjectPath const* right)
{
    CMPICount const count = callCMPI(left->ft->getKeyCount, left);
    if (count != callCMPI(right->ft->getKeyCount, right))
        return false;
    for (CMPICount i = 0; i < count; ++i) {
        CMPIString* name = nullptr;
        CMPIData const value = callCMPI(left->ft->getKeyAt, left, i, &name);
        if (!hasKey(right, count, i, textOf(name), value))
            return false;
    }
    return true;
}

} // namespace

bool CmpiName::operator==(CmpiName const& other) const
{
    return sameName(c_str(), other.c_str());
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
    return get(hostOf, _path.get());
}

CmpiName CmpiObjectPath::getNameSpace() const
{
    return get(nameSpaceOf, _path.get());
}

CmpiName CmpiObjectPath::getClassName() const
{
    return get(classOf, _path.get());
}

CmpiData CmpiObjectPath::getKey(CmpiName const& name) const
{
    return readNamed(_path->ft->getKey, _path.get(), name.c_str(), CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

unsigned int CmpiObjectPath::getKeyCount() const
{
    return callCMPI(_path->ft->getKeyCount, _path.get());
}

std::pair<std::string, CmpiData> CmpiObjectPath::getKeyAt(unsigned int index) const
{
    return readAt(_path->ft->getKeyAt, _path.get(), index);
}

bool CmpiObjectPath::operator==(CmpiObjectPath const& other) const
{
    return sameInstance(_path.get(), other._path.get()) && same(hostOf, _path.get(), other._path.get());
}

bool CmpiObjectPath::empty() const
{
    return !*get(classOf, _path.get()) && !*get(nameSpaceOf, _path.get()) && !*get(hostOf, _path.get()) &&
           getKeyCount() == 0;
}

bool CmpiObjectPath::classPathIsA(CmpiBroker const& broker, std::string const& className) const
{
    return callCMPI(broker.toCMPI()->eft->classPathIsA, broker.toCMPI(), _path.get(), className.c_str());
}

std::string CmpiObjectPath::str() const
{
    CmpiHandle<CMPIString> const text(callCMPI(_path->ft->toString, _path.get()));
    return textOf(text.get());
}

} // namespace CmpiCpp
