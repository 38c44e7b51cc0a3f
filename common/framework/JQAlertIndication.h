#pragma once

#include "CIMIndication.h"

#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace ZMV {

// Reads the IP addresses of the server from the object manager. Link-local addresses are at the end of the list.
// Returns std::nullopt on failure.
std::optional<std::vector<std::string>> queryNetworkAddresses(CmpiCpp::CmpiContext const& context,
                                                              Logger const& logger);

// The hardware that an alert is about. If a field is empty, the alert doesn't have the corresponding property.
struct AlertedDevice {
    std::string logicalLocation = {};
    std::string physicalLocation = {};
    std::string controllerLocation = {};
    std::string firmwareVersion = {};
    std::string manufacturer = {};
    std::string serialNumber = {};
    std::string model = {};
    std::vector<uint16_t> status = {};
    std::vector<uint16_t> previousStatus = {};
};

// Data about the server that all alerts contain, such as its serial number.
struct AlertingServer;
// Reads the data about the server. If this takes more than ten seconds, returns the data that was read last.
std::shared_ptr<AlertingServer const> readAlertingServer(Logger const& logger);

// The alert that all providers of this suite send. It also contains data about the server. The alert reads this data
// itself, unless setServer() has been called. To read the data only once for several alerts, call readAlertingServer()
// and pass the result to setServer() of each alert.
class JQAlertIndication : public CIMAlertIndication {
public:
    JQAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace, int severity);

    void setSummary(std::string const& text) { _summary = text; }
    void setEventCategory(int category) { _eventCategory = category; }
    // If the text is empty, the alert omits the property "OtherEventCategory".
    void setOtherEventCategory(std::string const& text) { _otherEventCategory = text; }
    // If the category is 0, the alert omits the property "EventSubCategory".
    void setEventSubCategory(int category) { _eventSubCategory = category; }
    void setProbableCause(int cause) { _probableCause = cause; }
    void setProbableCauseDescription(std::string const& text) { _probableCauseDescription = text; }

    // The following functions set the data of the device that the alert is about.
    void setDevice(AlertedDevice const& device) { _device = device; }
    void setHWLogicalLocation(std::string const& text) { _device.logicalLocation = text; }
    void setHWPhysicalLocation(std::string const& text) { _device.physicalLocation = text; }
    void setHWFirmwareVersion(std::string const& text) { _device.firmwareVersion = text; }
    void setHWManufacturer(std::string const& text) { _device.manufacturer = text; }
    void setHWSerialNumber(std::string const& text) { _device.serialNumber = text; }
    void setDeviceModel(std::string const& text) { _device.model = text; }
    void setDeviceControllerLogicalLocation(std::string const& text) { _device.controllerLocation = text; }
    void setDeviceOperationalStatus(std::vector<uint16_t> current, std::vector<uint16_t> previous)
    {
        _device.status = std::move(current);
        _device.previousStatus = std::move(previous);
    }

    void setTemperatureVariables(float upperCritical, float upperFatal);
    // A named value that explains the alert.
    struct Variable {
        std::string name;
        uint16_t type; // the CIM code of the data type, for example 9 for real32
        std::string value;
    };
    void setVariables(std::vector<Variable> variables) { _variables = std::move(variables); }

    void setServer(std::shared_ptr<AlertingServer const> server) { _server = std::move(server); }
    void setNetworkAddresses(std::vector<std::string> addresses) { _networkAddresses = std::move(addresses); }
    void setNetworkIPAddress(CmpiCpp::CmpiContext const& context)
    {
        setNetworkAddresses(queryNetworkAddresses(context, _logger).value_or(std::vector<std::string>()));
    }

    // Adds only the properties that this class defines, without those of the base class.
    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    CmpiCpp::CmpiInstance getInstance() override;

private:
    void addVariableProperties(CmpiCpp::CmpiInstance& instance) const;
    void addDeviceProperties(CmpiCpp::CmpiInstance& instance) const;

    std::string _summary = "unknown";
    int _eventCategory = 0;
    std::string _otherEventCategory;
    int _eventSubCategory = 0;
    int _probableCause = 0;
    std::string _probableCauseDescription = "unknown";
    std::vector<Variable> _variables;
    AlertedDevice _device;
    std::shared_ptr<AlertingServer const> _server;
    std::vector<std::string> _networkAddresses;
};

} // namespace ZMV
