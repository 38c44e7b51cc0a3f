/*
 * Turns an alert object into a CIM instance that can be sent. The setters fill in its data first,
 * then getInstance() makes an instance from the path and has both classes add their properties.
 * The identifier is fixed at construction, but the two times are read when the properties are
 * added.
 */
#include "CIMIndication.h"

#include "Properties.h"
#include "ZMVUtil.h"

#include <atomic>
#include <ctime>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Shared by all indications of the process, and atomic so that objects created on several threads
// at once get different numbers. The first object gets 1.
std::atomic<unsigned int> lastId = 0;

} // namespace

CIMIndication::CIMIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                             int severity)
    : _logger(logger),
      _className(className),
      _nameSpace(nameSpace),
      _severity(severity),
      _id(static_cast<int>(++lastId))
{
}

CmpiObjectPath CIMIndication::getPath() const
{
    return makeCmpiObjectPath(ZMVUtil::broker(), _nameSpace, _className, ZMVUtil::getHostName());
}

void CIMIndication::addProperties(CmpiInstance& instance)
{
    // The cast back to unsigned keeps a minus sign out of the identifier: the count 2147483648 is
    // held in _id as -2147483648, but written as 2147483648.
    auto const id = std::to_string(static_cast<unsigned int>(_id));
    instance.addProperty("IndicationIdentifier", "ZMV:" + _className + ":" + id);
    instance.addProperty("PerceivedSeverity", static_cast<uint16_t>(_severity));
    instance.addProperty("IndicationTime", makeCmpiDateTime(ZMVUtil::broker(), time(nullptr)));
}

CIMAlertIndication::CIMAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                                       int severity)
    : CIMIndication(logger, className, nameSpace, severity)
{
}

void CIMAlertIndication::addProperties(CmpiInstance& instance)
{
    instance.addProperty("Description", _description);
    instance.addProperty("EventID", _eventId);
    instance.addProperty("EventTime", makeCmpiDateTime(ZMVUtil::broker(), time(nullptr)));
    instance.addProperty("AlertType", static_cast<uint16_t>(_alertType));
    instance.addProperty("ProviderName", _providerName);
    instance.addProperty("RecommendedActions", makeStringArray({_recommendedActions}));
    instance.addProperty("SystemName", ZMVUtil::getHostName());
    instance.addProperty("SystemCreationClassName", _systemCreationClassName);
    instance.addProperty("AlertingManagedElement", _alertingManagedElement);
    instance.addProperty("AlertingElementFormat", static_cast<uint16_t>(_alertingElementFormat));
}

CmpiInstance CIMAlertIndication::getInstance()
{
    auto instance = makeCmpiInstance(ZMVUtil::broker(), getPath());
    // Qualified names bypass virtual dispatch, so both versions run here, but an override in a
    // further derived class doesn't.
    CIMIndication::addProperties(instance);
    CIMAlertIndication::addProperties(instance);
    return instance;
}

} // namespace ZMV
