#pragma once

#include "CIMIndication.h"

#include <memory>
#include <utility>
#include <vector>

namespace ZMV {

// The server's IP addresses, asked of the object manager; none when that fails.
std::vector<std::string> queryNetworkAddresses(CmpiCpp::CmpiContext const& context, Logger const& logger);

// What an alert tells of the server that it comes from, as it can be read now. When that takes longer than two seconds,
// this is what was read last, if anything was.
struct AlertingServer;
std::shared_ptr<AlertingServer const> readAlertingServer(Logger const& logger);

// The alert that the providers send: besides its own texts it tells the server it comes from, which it reads unless it
// is given one that several alerts share.
class JQAlertIndication : public CIMAlertIndication {
public:
    JQAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace, int severity);

    void setSummary(std::string const& text) { _summary = text; }
    void setEventCategory(int category) { _eventCategory = category; }
    void setOtherEventCategory(std::string const& text) { _otherEventCategory = text; } // empty: none
    void setEventSubCategory(int category) { _eventSubCategory = category; }            // 0: none
    void setProbableCause(int cause) { _probableCause = cause; }
    void setProbableCauseDescription(std::string const& text) { _probableCauseDescription = text; }

    // The device; what stays empty is left out.
    void setHWLogicalLocation(std::string const& text) { _hwLogicalLocation = text; }
    void setHWPhysicalLocation(std::string const& text) { _hwPhysicalLocation = text; }
    void setHWFirmwareVersion(std::string const& text) { _hwFirmwareVersion = text; }
    void setHWManufacturer(std::string const& text) { _hwManufacturer = text; }
    void setHWSerialNumber(std::string const& text) { _hwSerialNumber = text; }
    void setDeviceModel(std::string const& text) { _deviceModel = text; }
    void setDeviceControllerLogicalLocation(std::string const& text) { _deviceControllerLogicalLocation = text; }
    void setTemperatureVariables(float upperCritical, float upperFatal);
    // Named values that explain the alert; the type is that of the standard's list.
    struct Variable {
        std::string name;
        uint16_t type;
        std::string value;
    };
    void setVariables(std::vector<Variable> variables) { _variables = std::move(variables); }
    // The device's statuses after and before the change; an empty list is left out.
    void setDeviceOperationalStatus(std::vector<uint16_t> now, std::vector<uint16_t> before)
    {
        _deviceStatus = std::move(now);
        _previousDeviceStatus = std::move(before);
    }

    void setServer(std::shared_ptr<AlertingServer const> server) { _server = std::move(server); }
    void setNetworkAddresses(std::vector<std::string> addresses) { _networkAddresses = std::move(addresses); }
    void setNetworkIPAddress(CmpiCpp::CmpiContext const& context)
    {
        setNetworkAddresses(queryNetworkAddresses(context, _logger));
    }

    void addProperties(CmpiCpp::CmpiInstance& instance) override; // those of this layer alone
    CmpiCpp::CmpiInstance getInstance() override;

private:
    void addVariables(CmpiCpp::CmpiInstance& instance) const;
    void addDevice(CmpiCpp::CmpiInstance& instance) const;

    std::string _summary = "unknown";
    int _eventCategory = 0;
    std::string _otherEventCategory;
    int _eventSubCategory = 0;
    int _probableCause = 0;
    std::string _probableCauseDescription = "unknown";
    std::vector<Variable> _variables;
    std::vector<uint16_t> _deviceStatus;
    std::vector<uint16_t> _previousDeviceStatus;
    std::shared_ptr<AlertingServer const> _server;
    std::vector<std::string> _networkAddresses;
    std::string _hwLogicalLocation;
    std::string _hwPhysicalLocation;
    std::string _hwFirmwareVersion;
    std::string _hwManufacturer;
    std::string _hwSerialNumber;
    std::string _deviceModel;
    std::string _deviceControllerLogicalLocation;
};

} // namespace ZMV
