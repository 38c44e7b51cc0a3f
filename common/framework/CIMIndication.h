// The base classes of alerts. To send an alert, create an object, set its data, and call getInstance(). Send the
// instance that this function returns. You can add further properties to the instance before you send it.
#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <string>

namespace ZMV {

// Base class of all indications, which are events that the object manager reports to clients.
class CIMIndication {
public:
    CIMIndication(Logger const& logger, std::string const& className, std::string const& nameSpace, int severity);
    virtual ~CIMIndication() = default;

    int getId() const { return _id; } // unique in this process
    virtual CmpiCpp::CmpiObjectPath getPath() const;
    virtual void addProperties(CmpiCpp::CmpiInstance& instance); // adds the properties that all indications have
    virtual CmpiCpp::CmpiInstance getInstance() = 0;

protected:
    Logger _logger;

private:
    std::string _className;
    std::string _nameSpace;
    int _severity;
    int _id;
};

class CIMAlertIndication : public CIMIndication {
public:
    CIMAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace, int severity);

    void setDescription(std::string const& text) { _description = text; }
    void setEventID(std::string const& id) { _eventId = id; }
    void setAlertType(int type) { _alertType = type; }
    void setProviderName(std::string const& name) { _providerName = name; }
    void setRecommendedActions(std::string const& text) { _recommendedActions = text; }
    void setSystemCreationClassName(std::string const& name) { _systemCreationClassName = name; }
    void setAlertingManagedElement(std::string const& path) { _alertingManagedElement = path; }
    void setAlertingElementFormat(int format) { _alertingElementFormat = format; } // 2: an object path

    void addProperties(CmpiCpp::CmpiInstance& instance) override; // without the properties of CIMIndication
    CmpiCpp::CmpiInstance getInstance() override;

private:
    std::string _description = "unknown";
    std::string _eventId = "0";
    int _alertType = 1;
    std::string _providerName = "unknown";
    std::string _recommendedActions = "none";
    std::string _systemCreationClassName = "unknown";
    std::string _alertingManagedElement;
    int _alertingElementFormat = 0;
};

} // namespace ZMV
