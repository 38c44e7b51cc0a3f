// Adapters that read the server's management processor: its model, network interface, firmware, licence and errors.
// The data comes from the driver of the management processor or, if the driver isn't loaded, from the BMC.
#pragma once

#include "CopyValue.h"
#include "MRAProtocol.h"
#include "makeClassLogger.h"
#include "pcidev.h"

#include <cstdint>
#include <ctime>
#include <set>
#include <string>
#include <vector>

enum class mpEnabledEnum : int { unknown = 0, enabled = 2, disabled = 3 };

enum class mpNICCondEnum : int {
    unknown = 0,
    ok = 2,
    disabled = 3,
    notInUse = 4, // the management processor uses a network interface of the server instead
    disconnected = 5,
    failed = 6
};

// The licence of the management processor, a number from 0 to 5. Clients receive this number unchanged.
enum class mpActivLicenseEnum : int {};
// A protocol that the management processor supports, a number from 0 to 2. Clients receive this number unchanged.
enum class mpProtoEnum : int {};
// The model of the management processor. MPMRA.cpp contains a table of the numbers and names.
enum class mpTypeEnum : int {};

// The address of one of the PCI functions of the management processor.
using MP_PCIData = pcidev_t;

struct mpData {
    mpEnabledEnum mpEnabled = {};
    mpTypeEnum mpType = {};
    mpNICCondEnum mpNICCondition = {};
    std::vector<mpProtoEnum> mpProtocols;
    std::string mpUID;
    std::string mpHostName;
    std::string mpIPv6Addr;
    uint16_t mpIPv6SubnetPrefixLength = 0;
    std::string mpIPv6GatewayAddr;
    std::string mpIPv4Addr;
    std::string mpIPv4SubnetMask;
    std::string mpIPv4GatewayAddr;
    std::string mpPermanentAddr; // MAC address without separators
    std::string mpURL;
    std::string mpFWVer;
    std::string mpNICLabel;
    time_t mpDate = 0; // release date of the firmware
    uint32_t mpHWVer = 0;
    mpActivLicenseEnum mpLicense = {};
    std::string mpLicenseKey;                      // secret, so don't log it
    bool mpHackerAttemptThresholdExceeded = false; // true after too many failed log-ins
    uint32_t mpSelfTestError = 0;                  // one bit for each error
    bool mpInterfaceError = false; // true if the management processor didn't respond to the last query of its errors
    uint16_t mpHackerAttemptThreshold = 0; // allowed number of failed log-ins
    std::vector<MP_PCIData> pciInfo;
    bool isPresenceUnknown = false;     // true if there may be no management processor
    std::set<uint16_t> pendingCommands; // numbers of the commands that have had no response yet
    bool hasNicReadFailed = false;      // true if the last attempt to read the network interface failed
    size_t nicIndex = 0;                // index of the network interface in BMC_t::nics
};

// The record of a management processor. Getters return MRA_VALID, or MRA_NOT_AVAILABLE if there is no value. A getter
// without a value leaves `out` unchanged.
class MPMRADataObject {
public:
    explicit MPMRADataObject(Logger const&) {} // unused, but readAllRecords() passes a logger

    int getMPEnabled(mpEnabledEnum& out) const { return copyValue(_mp.mpEnabled, out); }
    int getMPType(mpTypeEnum& out) const { return copyValue(_mp.mpType, out); }
    int getMPNICCondition(mpNICCondEnum& out) const { return copyValue(_mp.mpNICCondition, out); }
    int getMPProtocols(std::vector<mpProtoEnum>& out) const { return copyValue(_mp.mpProtocols, out); }
    int getMPUID(std::string& out) const { return copyValue(_mp.mpUID, out); }
    int getMPHostName(std::string& out) const { return copyIfNotEmpty(_mp.mpHostName, out); }
    int getMPIPv6Addr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv6Addr, out); }
    int getMPIPv6SubnetPrefixLength(unsigned short& out) const
    {
        return copyIfNotZero(_mp.mpIPv6SubnetPrefixLength, out);
    }
    int getMPIPv6GatewayAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv6GatewayAddr, out); }
    int getMPIPv4Addr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4Addr, out); }
    int getMPIPv4SubnetMask(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4SubnetMask, out); }
    int getMPIPv4GatewayAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4GatewayAddr, out); }
    int getMPPermanentAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpPermanentAddr, out); }
    int getMPURL(std::string& out) const { return copyIfNotEmpty(_mp.mpURL, out); }
    int getMPFWVer(std::string& out) const { return copyValue(_mp.mpFWVer, out); }
    int getMPDate(long& out) const { return copyIfNotZero(_mp.mpDate, out); }
    int getMPHWVer(unsigned int& out) const { return copyValue(_mp.mpHWVer, out); }
    int getMPLicense(mpActivLicenseEnum& out) const { return copyValue(_mp.mpLicense, out); }
    int getMPLicenseKey(std::string& out) const { return copyIfNotEmpty(_mp.mpLicenseKey, out); }
    int getMPHackerAttemptThresholdExceeded(bool& out) const
    {
        return copyValue(_mp.mpHackerAttemptThresholdExceeded, out);
    }
    int getMPSelfTestError(unsigned int& out) const { return copyValue(_mp.mpSelfTestError, out); }
    int getMPInterfaceError(bool& out) const { return copyValue(_mp.mpInterfaceError, out); }
    int getMPHackerAttemptThreshold(unsigned short& out) const { return copyValue(_mp.mpHackerAttemptThreshold, out); }
    bool isPresenceUnknown() const { return _mp.isPresenceUnknown; }
    int getPCIInfo(std::vector<MP_PCIData>& out) const { return copyValue(_mp.pciInfo, out); }
    // If the model is unknown, these getters write "Unknown" to `out` and return MRA_NOT_AVAILABLE.
    int getMPProductName(std::string& out) const;
    int getMPFirmwareFamily(std::string& out) const;

    int setMPNICCondition(mpNICCondEnum value) { return copyValue(value, _mp.mpNICCondition); }
    int setMPFWVer(std::string value) { return copyValue(value, _mp.mpFWVer); }
    int setMPDate(long value) { return copyValue(value, _mp.mpDate); }
    int setMPHackerAttemptThresholdExceeded(bool value)
    {
        return copyValue(value, _mp.mpHackerAttemptThresholdExceeded);
    }
    int setMPSelfTestError(unsigned int value) { return copyValue(value, _mp.mpSelfTestError); }
    int setMPInterfaceError(bool value) { return copyValue(value, _mp.mpInterfaceError); }

    mpData const& getMPData() const { return _mp; }
    void setMPData(mpData const& mp) { _mp = mp; }

private:
    static int copyIfNotZero(auto number, auto& out) { return copyIfAvailable(number != 0, number, out); }

    mpData _mp;
};

class MPMRA {
public:
    using DataObject = MPMRADataObject;

    explicit MPMRA(Logger const& logger) : _logger(makeClassLogger(logger, "MPMRA")) {}
    MPMRA(MPMRA const&) = delete;
    MPMRA& operator=(MPMRA const&) = delete;
    virtual ~MPMRA() = default;

    // These functions copy a record to `data` and return MRA_OK. They return MRA_NO_MORE_DATA after the last record,
    // and MRA_FAILED if `data` is null. getFirstData() reads all data from the hardware again.
    //
    // A management processor that doesn't respond also has a record, but most values of the record are missing.
    // isPresenceUnknown() returns true for this record if the server may have no management processor at all.
    int getFirstData(MPMRADataObject* data);
    int getNextData(MPMRADataObject* data);

    // The following functions update a record with new data from the hardware. Values that can't be read stay
    // unchanged.

    // Updates the self-test errors, the warning about failed log-ins, and the interface error. The interface error is
    // true if the management processor doesn't respond. An adapter that uses the BMC never reports any of these errors.
    int getUpdatedMPStatus(MPMRADataObject* data);
    // Updates the version and the date of the firmware. Returns MRA_FAILED if they can't be read. An adapter that uses
    // the BMC clears the version and returns MRA_OK if the BMC doesn't list the firmware, or lists no network
    // interface.
    int getUpdatedMPFW(MPMRADataObject* data);
    // Reads the condition of the network interface, stores it in the record and returns it. Also updates the host name
    // and, while the interface is connected, the IP address. An adapter that uses the BMC reads nothing, and returns
    // the condition that the record already contains.
    mpNICCondEnum getUpdatedNicStatus(MPMRADataObject* data);
    // Finds out whether the management processor is enabled now. An adapter that uses the driver also reads all values
    // that could not be read before. An adapter that uses the BMC also updates the host name and the IP address. Call
    // this function once in each pass.
    void updateData(MPMRADataObject* data);

    // Sends the host name of the server to the management processor. Returns MRA_FAILED if this fails. An adapter that
    // uses the BMC does nothing and returns MRA_OK.
    virtual int setOSHostNameInMP(std::string const& hostName) = 0;

protected:
    // Returns a record for a management processor whose data can't be read. The record describes a disabled management
    // processor without any other data.
    mpData fillDataEmpty() const;
    // Returns the same record as fillDataEmpty(), but with isPresenceUnknown set to true.
    mpData makePresenceUnknownRecord() const;

    Logger _logger;
    std::vector<mpData> _records;

private:
    virtual void gatherData() = 0; // adds all records to _records, which is empty before the call
    // Each of these functions reads the data for one of the public functions, and stores it in `record`.
    virtual void getUpdatedMPNicStatus(mpData& record) = 0; // for getUpdatedNicStatus()
    virtual void updateMPStatus(mpData& record) = 0;        // for getUpdatedMPStatus()
    virtual int updateMPFW(mpData& record) = 0;             // for getUpdatedMPFW()
    virtual void updateRecord(mpData& record) = 0;          // for updateData()

    ListCursor _cursor;
};

// These functions create an adapter, which the caller must delete.
MPMRA* mpMRAFactory(Logger const& logger);      // uses the driver if it is loaded, and otherwise the BMC
MPMRA* mpMRAFactorySMIF(Logger const& logger);  // uses the driver of the management processor
MPMRA* mpMRAFactoryOrBMC(Logger const& logger); // uses the BMC

// Returns whether the driver of the management processor is loaded.
bool jqmirel_device_exists();
