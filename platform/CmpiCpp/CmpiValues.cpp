/*
 * Implements the value classes on top of the function tables that each CMPI object carries. Calls
 * go through callCMPI() or the helpers for reading values, so an error of the object manager
 * reaches the caller as CmpiStatus, except in CmpiInstance::addProperty(). The make functions at
 * the end ask the broker for a new C object and hand it at once to a C++ object, which releases it
 * later.
 */
#include "getters.h"

#include <ostream>

namespace ZMV::CmpiCpp {

namespace {

constexpr long long microsecondsPerSecond = 1'000'000;

} // namespace

std::ostream& operator<<(std::ostream& stream, CmpiName const& name)
{
    return stream << name.str();
}

CmpiData CmpiContext::getEntry(std::string const& name) const
{
    return readNamedValue(_context->ft->getEntry, _context, name.c_str(), CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

void CmpiContext::addEntry(std::string const& name, bool value)
{
    // The pointer from entry.value() can point into this local object, which therefore has to
    // exist until the call has ended.
    CmpiValue const entry(value);
    // The cast is needed because the class only keeps a const pointer. The entry is added to the
    // object manager's own context, so other CmpiContext objects that refer to it see the entry
    // too.
    callCMPI(_context->ft->addEntry, const_cast<CMPIContext*>(_context), name.c_str(), entry.value(), entry.type());
}

void CmpiInstance::addProperty(CmpiName const& name, CmpiValue const& value)
{
    try {
        // If the value is null, a null pointer is passed together with the type.
        callCMPI(_instance->ft->setProperty, _instance.get(), name.c_str(), value.value(), value.type());
    } catch (CmpiStatus const&) { // The instance is still useful without this property.
    }
}

CmpiData CmpiInstance::getProperty(CmpiName const& name) const
{
    // A missing property has another code than a missing argument, for which getArg() reports
    // CMPI_RC_ERR_NO_SUCH_PROPERTY. Code that catches the status must check for the right one.
    return readNamedValue(_instance->ft->getProperty, _instance.get(), name.c_str(), CMPI_RC_ERR_NOT_FOUND);
}

unsigned int CmpiInstance::getPropertyCount() const
{
    return callCMPI(_instance->ft->getPropertyCount, _instance.get());
}

std::pair<std::string, CmpiData> CmpiInstance::getPropertyAt(unsigned int index) const
{
    return readValueAt(_instance->ft->getPropertyAt, _instance.get(), index);
}

CmpiObjectPath CmpiInstance::getPath() const
{
    return CmpiObjectPath(callCMPI(_instance->ft->getObjectPath, _instance.get()));
}

CmpiName CmpiInstance::getClassName() const
{
    // Only an instance without a stored name needs its path here, and then an exception from
    // getPath() reaches the caller.
    return _className.empty() ? getPath().getClassName() : _className;
}

unsigned int CmpiArray::getSize() const
{
    return callCMPI(_array->ft->getSize, _array.get());
}

CmpiData CmpiArray::getElementAt(unsigned int index) const
{
    // CmpiData copies an object that the element refers to, so the result remains usable after the
    // array has been released.
    return CmpiData(callCMPI(_array->ft->getElementAt, _array.get(), index));
}

void CmpiArray::setElementAt(unsigned int index, CmpiValue const& value)
{
    callCMPI(_array->ft->setElementAt, _array.get(), index, value.value(), value.type());
}

time_t CmpiDateTime::getTimeT() const
{
    // The division drops fractions of a second: 90,500,000 microseconds give 90.
    return static_cast<time_t>(callCMPI(_time->ft->getBinaryFormat, _time.get()) / microsecondsPerSecond);
}

bool CmpiDateTime::isInterval() const
{
    return callCMPI(_time->ft->isInterval, _time.get());
}

std::string CmpiDateTime::str() const
{
    return getText(callCMPI(_time->ft->getStringFormat, _time.get()));
}

void CmpiArgs::addArg(CmpiName const& name, CmpiValue const& value)
{
    // A refused argument throws an exception, whereas CmpiInstance::addProperty() ignores a
    // refused property.
    callCMPI(_args->ft->addArg, _args.get(), name.c_str(), value.value(), value.type());
}

CmpiData CmpiArgs::getArg(std::string const& name) const
{
    return readNamedValue(_args->ft->getArg, _args.get(), name.c_str(), CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

unsigned int CmpiArgs::getArgCount() const
{
    return callCMPI(_args->ft->getArgCount, _args.get());
}

std::pair<std::string, CmpiData> CmpiArgs::getArgAt(unsigned int index) const
{
    return readValueAt(_args->ft->getArgAt, _args.get(), index);
}

bool CmpiEnumeration::hasNext() const
{
    return callCMPI(_enumeration->ft->hasNext, _enumeration.get());
}

CmpiData CmpiEnumeration::getNext()
{
    auto element = callCMPI(_enumeration->ft->getNext, _enumeration.get());
    // This must happen before the CmpiData is created, because CmpiData::as() throws an exception
    // for null values. As a result, isNull() is false for each element.
    element.state = CMPI_goodValue; // some object managers mark all elements as null
    return CmpiData(element);
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker)
{
    return makeCmpiObjectPath(broker, "", "");
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className)
{
    auto const* const cmpi = broker.toCMPI();
    return CmpiObjectPath(callCMPI(cmpi->eft->newObjectPath, cmpi, nameSpace.c_str(), className.c_str()));
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, CmpiName const& nameSpace, CmpiName const& className,
                                  CmpiName const& host)
{
    auto path = makeCmpiObjectPath(broker, nameSpace, className);
    // The function newObjectPath has no parameter for the host, so it is set afterwards. If this
    // throws an exception, the local variable releases the new path.
    path.setHost(host);
    return path;
}

CmpiInstance makeCmpiInstance(CmpiBroker const& broker, CmpiObjectPath const& path)
{
    // Storing the class name here lets getClassName() work without calling getPath().
    return CmpiInstance(callCMPI(broker.toCMPI()->eft->newInstance, broker.toCMPI(), path.toCMPI()),
                        path.getClassName());
}

CmpiArray makeCmpiArray(CmpiBroker const& broker, int size, unsigned short elementType)
{
    // setElementAt() passes texts as CMPI_chars. Some object managers accept them only in arrays of the same type.
    CMPIType const type = elementType == CMPI_string ? CMPIType(CMPI_chars) : elementType;
    return CmpiArray(callCMPI(broker.toCMPI()->eft->newArray, broker.toCMPI(), size, type));
}

CmpiArgs makeCmpiArgs(CmpiBroker const& broker)
{
    return CmpiArgs(callCMPI(broker.toCMPI()->eft->newArgs, broker.toCMPI()));
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, time_t secondsSinceEpoch)
{
    // The reverse of getTimeT(): 90 seconds become 90,000,000 microseconds. The last argument
    // marks a point in time, not an interval.
    return makeCmpiDateTime(broker, static_cast<unsigned long long>(secondsSinceEpoch * microsecondsPerSecond), false);
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, unsigned long long microseconds, bool interval)
{
    auto const* const cmpi = broker.toCMPI();
    // The flag decides how the number is understood: with true, 90,000,000 is a length of 90
    // seconds, otherwise a time 90 seconds after the start of 1970.
    return CmpiDateTime(callCMPI(cmpi->eft->newDateTimeFromBinary, cmpi, microseconds, interval));
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, std::string const& text)
{
    return CmpiDateTime(callCMPI(broker.toCMPI()->eft->newDateTimeFromChars, broker.toCMPI(), text.c_str()));
}

CmpiDateTime makeCurrentDateTime(CmpiBroker const& broker)
{
    // The broker supplies the current time, so the clock isn't read here.
    return CmpiDateTime(callCMPI(broker.toCMPI()->eft->newDateTime, broker.toCMPI()));
}

} // namespace ZMV::CmpiCpp
