// The server's management processor: its model, network interface, firmware, licence and condition.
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
    notInUse = 4, // the processor uses the host's interface
    disconnected = 5,
    failed = 6
};

// 0 to 5, as published.
enum class mpActivLicenseEnum : int {};
// 0 to 2, as published.
enum class mpProtoEnum : int {};
// The number of a model; the names are in getMPProductName and getMPFirmwareFamily.
enum class mpTypeEnum : int {};

// The place of one of the processor's PCI functions.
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
    std::string mpPermanentAddr; // MAC address, digits only
    std::string mpURL;
    std::string mpFWVer;
    std::string mpNICLabel;
    time_t mpDate = 0; // of the firmware
    uint32_t mpHWVer = 0;
    mpActivLicenseEnum mpLicense = {};
    std::string mpLicenseKey; // never to be logged
    bool mpHackerAttemptThresholdExceeded = false;
    uint32_t mpSelfTestError = 0;
    bool mpInterfaceError = false;
    uint16_t mpHackerAttemptThreshold = 0;
    std::vector<MP_PCIData> pciInfo;
    bool isUnread = false;         // nothing tells of a processor: there may be none
    std::set<uint16_t> unanswered; // commands: what they tell is missing
    bool mpNICError = false;       // the last query of the network interface failed
    size_t mpNIC = 0;              // its place among those that the BMC lists
};

// Getters return 0, or 1 when the value is not available and then leave `out` alone.
class MPMRADataObject {
public:
    explicit MPMRADataObject(Logger const&) {} // as the records of all adapters

    int getMPEnabled(mpEnabledEnum& out) const { return copyValue(_mp.mpEnabled, out); }
    int getMPType(mpTypeEnum& out) const { return copyValue(_mp.mpType, out); }
    int getMPNICCondition(mpNICCondEnum& out) const { return copyValue(_mp.mpNICCondition, out); }
    int getMPProtocols(std::vector<mpProtoEnum>& out) const { return copyValue(_mp.mpProtocols, out); }
    int getMPUID(std::string& out) const { return copyValue(_mp.mpUID, out); }
    int getMPHostName(std::string& out) const { return copyIfNotEmpty(_mp.mpHostName, out); }
    int getMPIPv6Addr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv6Addr, out); }
    int getMPIPv6SubnetPrefixLength(unsigned short& out) const { return copyNumber(_mp.mpIPv6SubnetPrefixLength, out); }
    int getMPIPv6GatewayAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv6GatewayAddr, out); }
    int getMPIPv4Addr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4Addr, out); }
    int getMPIPv4SubnetMask(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4SubnetMask, out); }
    int getMPIPv4GatewayAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpIPv4GatewayAddr, out); }
    int getMPPermanentAddr(std::string& out) const { return copyIfNotEmpty(_mp.mpPermanentAddr, out); }
    int getMPURL(std::string& out) const { return copyIfNotEmpty(_mp.mpURL, out); }
    int getMPFWVer(std::string& out) const { return copyValue(_mp.mpFWVer, out); }
    int getMPDate(long& out) const { return copyNumber(_mp.mpDate, out); }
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
    bool isUnread() const { return _mp.isUnread; }
    int getPCIInfo(std::vector<MP_PCIData>& out) const { return copyValue(_mp.pciInfo, out); }
    // These two give "Unknown" with a result of 1.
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
    static int copyIfNotEmpty(std::string const& text, std::string& out)
    {
        return copyIfAvailable(!text.empty(), text, out);
    }
    static int copyNumber(auto number, auto& out) { return copyIfAvailable(number != 0, number, out); }

    mpData _mp;
};

class MPMRA {
public:
    using DataObject = MPMRADataObject;

    explicit MPMRA(Logger const& logger) : _logger(makeClassLogger(logger, "MPMRA")) {}
    MPMRA(MPMRA const&) = delete;
    MPMRA& operator=(MPMRA const&) = delete;
    virtual ~MPMRA() = default;

    // 0 with the first or next record, 2 when there is none, 3 for a null object. The first call reads all records
    // anew. A processor that doesn't answer has one too: without values, or, when nothing else tells of it, that of a
    // disabled one with a mark.
    int getFirstData(MPMRADataObject* data);
    int getNextData(MPMRADataObject* data);

    // These bring a record that was delivered up to date. When the processor can't be read its values stay; the status
    // then tells an interface error, the condition of the network interface one of its own.
    int getUpdatedMPStatus(MPMRADataObject* data);
    // 0, or 3 when the processor can't be read.
    int getUpdatedMPFW(MPMRADataObject* data);
    // The condition, as the record has it afterwards. The interface's name now, and an address that it has got
    // meanwhile, come with it.
    mpNICCondEnum getUpdatedNicStatus(MPMRADataObject* data);
    // Asks again for what was not answered yet, whether the processor is switched on, and the BMC for the names and
    // addresses now: once a pass.
    void completeData(MPMRADataObject* data);

    // Tells the processor the name of the server's operating system: 0, or 3 when it can't be told.
    virtual int setOSHostNameInMP(std::string const& hostName) = 0;

protected:
    // The record of a processor that tells nothing of itself, and of one that does not answer.
    mpData fillDataEmpty() const;
    mpData fillDataUnread() const;

    Logger _logger;
    std::vector<mpData> _records;

private:
    virtual void gatherData() = 0; // into an empty list of records
    virtual void getUpdatedMPNicStatus(mpData& record) = 0;
    virtual int updateMPStatus(mpData& record) = 0;
    virtual int updateMPFW(mpData& record) = 0;
    virtual void complete(mpData& record) = 0;

    int getData(MPMRADataObject* data);

    ListCursor _cursor;
};

// The caller owns the adapter: one that talks to the management processor itself where its device exists, else one that
// knows what the BMC tells of it.
MPMRA* mpMRAFactory(Logger const& logger);
MPMRA* mpMRAFactorySMIF(Logger const& logger);
MPMRA* mpMRAFactoryOrBMC(Logger const& logger);
bool jqmirel_device_exists();
