// Reads data that describes the complete server: its identity, its firmware, its operating system, and the cause of its
// last shutdown. Also reads whether the server belongs to a solution. A solution is a combination of servers, storage
// and networks that is sold as one product.
#pragma once

#include "CopyValue.h"
#include "Logger.h"

#include <cstdint>
#include <string>
#include <vector>

enum class operatingSystemEnum : int { other = 1, gnuLinux = 2 };

// The state of the trusted platform module. The values 2 to 4 have no names here. They stand for the states 0 to 2 that
// the firmware reports. It isn't known what these states mean.
enum class TPMStatusEnum : int { unknown = 1 };

enum class shutdownCauseEnum : int {
    none = 0,
    automaticRecovery = 1,
    thermal = 2,
    fanFailure = 3,
    voltageRegulatorFailure = 4
};

// The data of the server. Each getter copies the stored value and returns 0. If a value has never been read, its
// getter copies the default value.
class ComputerSystemMRADataObject {
public:
    explicit ComputerSystemMRADataObject(Logger const&) {} // doesn't use the logger

    int getPrimaryOwnerName(std::string& out) const { return copyValue(_primaryOwnerName, out); }
    int getPrimaryOwnerContact(std::string& out) const { return copyValue(_primaryOwnerContact, out); }
    int getPrimaryOwnerPager(std::string& out) const { return copyValue(_primaryOwnerPager, out); }
    int getSecondaryOwnerName(std::string& out) const { return copyValue(_secondaryOwnerName, out); }
    int getSecondaryOwnerContact(std::string& out) const { return copyValue(_secondaryOwnerContact, out); }
    int getSecondaryOwnerPager(std::string& out) const { return copyValue(_secondaryOwnerPager, out); }
    int getSystemUUID(std::string& out) const { return copyValue(_systemUUID, out); }
    int getSystemSerialNumber(std::string& out) const { return copyValue(_systemSerialNumber, out); }
    int getSystemVirtualUUID(std::string& out) const { return copyValue(_systemVirtualUUID, out); }
    int getSystemVirtualSerialNumber(std::string& out) const { return copyValue(_systemVirtualSerialNumber, out); }
    int getTPMStatus(TPMStatusEnum& out) const { return copyValue(_tpmStatus, out); }
    int getSystemProductName(std::string& out) const { return copyValue(_systemProductName, out); }
    int getSystemProductID(std::string& out) const { return copyValue(_systemProductID, out); }
    int getSystemHWVersion(std::string& out) const { return copyValue(_systemHWVersion, out); }
    int getSystemMACAddress(std::string& out) const { return copyValue(_systemMACAddress, out); }
    int getManufacturer(std::string& out) const { return copyValue(_manufacturer, out); }
    int getSystemAssetTag(std::string& out) const { return copyValue(_systemAssetTag, out); }
    int getSystemCorrelatableId(std::string& out) const { return copyValue(_systemCorrelatableId, out); }
    int canSystemBeReset(bool& out) const { return copyValue(_canSystemBeReset, out); }
    int getHostOSName(std::string& out) const { return copyValue(_hostOSName, out); }
    int getHostOSDescription(std::string& out) const { return copyValue(_hostOSDescription, out); }
    int getHostOSVersion(std::string& out) const { return copyValue(_hostOSVersion, out); }
    int getHostOSCaption(std::string& out) const { return copyValue(_hostOSCaption, out); }
    int getBiosVersion(std::string& out) const { return copyValue(_biosVersion, out); }
    int getBiosReleaseDate(std::string& out) const { return copyValue(_biosReleaseDate, out); }
    int getChassisType(int& out) const { return copyValue(_chassisType, out); }
    int getChassisType(std::string& out) const { return copyValue(_chassisTypeText, out); }
    int getShutdownCause(shutdownCauseEnum& out) const { return copyValue(_shutdownCause, out); }
    int getPostErrOccurred(bool& out) const { return copyValue(_postErrOccurred, out); }
    int getPostErrorCodes(std::vector<unsigned char>& out) const { return copyValue(_postErrorCodes, out); }
    int getPostErrorMessages(std::vector<std::string>& out) const { return copyValue(_postErrorMessages, out); }
    int getLastBootUpTime(long& out) const { return copyValue(_lastBootUpTime, out); }
    int getIncludedInSolution(bool& out) const { return copyValue(_includedInSolution, out); }
    int getSolutionName(std::string& out) const { return copyValue(_solutionName, out); }
    int getOSType(operatingSystemEnum& out) const { return copyValue(operatingSystemEnum::other, out); }
    int getOtherTypeDescription(std::string& out) const { return copyValue("Embedded", out); }

    // Returns true if the last call of ComputerSystemMRA::getFirstData() has read all data. Otherwise, call
    // getFirstData() again later to read the missing data.
    bool isComplete() const { return _isComplete; }
    void setComplete(bool value) { _isComplete = value; }

    int setPrimaryOwnerName(std::string const& value) { return copyValue(value, _primaryOwnerName); }
    int setPrimaryOwnerContact(std::string const& value) { return copyValue(value, _primaryOwnerContact); }
    int setPrimaryOwnerPager(std::string const& value) { return copyValue(value, _primaryOwnerPager); }
    int setSecondaryOwnerName(std::string const& value) { return copyValue(value, _secondaryOwnerName); }
    int setSecondaryOwnerContact(std::string const& value) { return copyValue(value, _secondaryOwnerContact); }
    int setSecondaryOwnerPager(std::string const& value) { return copyValue(value, _secondaryOwnerPager); }
    int setSystemUUID(std::string const& value) { return copyValue(value, _systemUUID); }
    int setSystemSerialNumber(std::string const& value) { return copyValue(value, _systemSerialNumber); }
    int setSystemVirtualUUID(std::string const& value) { return copyValue(value, _systemVirtualUUID); }
    int setSystemVirtualSerialNumber(std::string const& value) { return copyValue(value, _systemVirtualSerialNumber); }
    int setTPMStatus(TPMStatusEnum const& value) { return copyValue(value, _tpmStatus); }
    int setSystemProductName(std::string const& value) { return copyValue(value, _systemProductName); }
    int setSystemProductID(std::string const& value) { return copyValue(value, _systemProductID); }
    int setSystemHWVersion(std::string const& value) { return copyValue(value, _systemHWVersion); }
    int setSystemMACAddress(std::string const& value) { return copyValue(value, _systemMACAddress); }
    int setManufacturer(std::string const& value) { return copyValue(value, _manufacturer); }
    int setSystemAssetTag(std::string const& value) { return copyValue(value, _systemAssetTag); }
    int setSystemCorrelatableId(std::string const& value) { return copyValue(value, _systemCorrelatableId); }
    int setCanSystemBeReset(bool const& value) { return copyValue(value, _canSystemBeReset); }
    int setHostOSName(std::string const& value) { return copyValue(value, _hostOSName); }
    int setHostOSDescription(std::string const& value) { return copyValue(value, _hostOSDescription); }
    int setHostOSVersion(std::string const& value) { return copyValue(value, _hostOSVersion); }
    int setHostOSCaption(std::string const& value) { return copyValue(value, _hostOSCaption); }
    int setBiosVersion(std::string const& value) { return copyValue(value, _biosVersion); }
    int setBiosReleaseDate(std::string const& value) { return copyValue(value, _biosReleaseDate); }
    int setChassisType(int const& value) { return copyValue(value, _chassisType); }
    int setChassisType(std::string const& value) { return copyValue(value, _chassisTypeText); }
    int setShutdownCause(shutdownCauseEnum const& value) { return copyValue(value, _shutdownCause); }
    int setPostErrOccurred(bool const& value) { return copyValue(value, _postErrOccurred); }
    int setPostErrorCodes(std::vector<unsigned char> const& value) { return copyValue(value, _postErrorCodes); }
    int setPostErrorMessages(std::vector<std::string> const& value) { return copyValue(value, _postErrorMessages); }
    int setLastBootUpTime(long value) { return copyValue(value, _lastBootUpTime); }
    int setIncludedInSolution(bool value) { return copyValue(value, _includedInSolution); }
    int setSolutionName(std::string value) { return copyValue(value, _solutionName); }

private:
    std::string _primaryOwnerName = "not set";
    std::string _primaryOwnerContact = "not set";
    std::string _primaryOwnerPager = "not set";
    std::string _secondaryOwnerName = "not set";
    std::string _secondaryOwnerContact = "not set";
    std::string _secondaryOwnerPager = "not set";
    std::string _systemUUID;
    std::string _systemSerialNumber;
    std::string _systemVirtualUUID;
    std::string _systemVirtualSerialNumber;
    TPMStatusEnum _tpmStatus = TPMStatusEnum::unknown;
    std::string _systemProductName;
    std::string _systemProductID;
    std::string _systemHWVersion;
    std::string _systemMACAddress;
    std::string _manufacturer;
    std::string _systemAssetTag = "not set";
    std::string _systemCorrelatableId = "Correlatable ID Not Defined";
    bool _canSystemBeReset = false;
    std::string _hostOSName;
    std::string _hostOSDescription;
    std::string _hostOSVersion;
    std::string _hostOSCaption;
    std::string _biosVersion;
    std::string _biosReleaseDate;
    int _chassisType = 0;
    std::string _chassisTypeText;
    shutdownCauseEnum _shutdownCause = shutdownCauseEnum::none;
    bool _postErrOccurred = false;
    std::vector<unsigned char> _postErrorCodes;
    std::vector<std::string> _postErrorMessages;
    long _lastBootUpTime = 0;
    bool _includedInSolution = false;
    std::string _solutionName;
    bool _isComplete = false;
};

// Returns the value of the CIM property "OSType" for the server's operating system.
inline uint16_t getCimOSType(ComputerSystemMRADataObject const& server)
{
    operatingSystemEnum type = {};
    server.getOSType(type);
    switch (type) {
    case operatingSystemEnum::other: return 39; // the CIM value "VM", which stands for a hypervisor
    case operatingSystemEnum::gnuLinux: return 36;
    }
    return 0;
}

class ComputerSystemMRA {
public:
    using DataObject = ComputerSystemMRADataObject;

    virtual ~ComputerSystemMRA() = default;

    // Reads all data into the record, and returns 0. Values that can't be read stay unchanged.
    //
    // Also searches the hardware event log for the cause of the last shutdown and for errors of the power-on self-test,
    // but only if the record contains the time of the last start (setLastBootUpTime). Each event is returned by only
    // one call. If an entry of the log can't be read, a later call tries to read it again.
    virtual int getFirstData(bool forceGet, ComputerSystemMRADataObject& data) = 0;
    // Returns 2 (no more records), because getFirstData() returns the only record.
    virtual int getNextData(bool forceGet, ComputerSystemMRADataObject& data) = 0;
    // Does nothing and returns 0, because no value can be changed.
    virtual int commitSet(ComputerSystemMRADataObject& data) = 0;
    // Updates only two values of the record: whether the server is part of a larger product (a solution), and the name
    // of this product.
    virtual void updateSolutionInfo(ComputerSystemMRADataObject& data) = 0;
    // Returns true if the server has a BMC, but the BMC can't be opened or doesn't return its event log. Call
    // getFirstData() first, because it determines whether the server has a BMC. Unlike the other functions,
    // isBmcUnresponsive() may take minutes if the BMC has stopped responding.
    virtual bool isBmcUnresponsive() = 0;
    // Stores in the BMC that the shutdown cause and the errors of the power-on self-test have been reported to clients,
    // so that getFirstData() doesn't return them again after a restart of this process. Call this function in each
    // pass, because an attempt may fail. After the first success, further calls do nothing.
    virtual void markBootEventsAsReported() = 0;

protected:
    explicit ComputerSystemMRA(Logger const& logger) : _logger(logger) {}

    // Copies the six bytes of the MAC address of the first non-loopback interface that has an IPv4 address. Returns 0,
    // or -1 if there is no such interface.
    int _getActiveMACAddress(unsigned char* mac) const;
    // Like _getActiveMACAddress(), but copies the MAC address of "eth0" if no non-loopback interface has an IPv4
    // address.
    int _getMACAddress(unsigned char* mac) const;
    // Returns isPresent, and logs the warning if isPresent is false. Doesn't repeat the warning until isPresent has
    // been true again. All adapters of the process share the list of active warnings, because some adapters only exist
    // for a short time, for example to read the data for an alert.
    bool _warnIfMissing(bool isPresent, char const* warning) const;

    Logger _logger;
};

// The caller owns the adapter. Returns null if there is not enough memory.
ComputerSystemMRA* computerSystemMRAFactory(Logger const& logger);
