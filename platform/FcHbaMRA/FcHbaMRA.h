// The server's Fibre Channel adapters. Codes are those of the SNIA Common HBA API. A record tells what was read last:
// only updateAll() looks at the hardware again.
#pragma once

#include "Logger.h"
#include "orbmc.h"
#include "pcidev.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

enum FcHbaAdapterStatusEnum : int { FCHBA_ADAPTER_OK = 0 };

class FcHbaPort {
public:
    std::string portWWNtoString() { return _wwn; }
    uint16_t getPortNumber() const { return static_cast<uint16_t>(number("number")); }
    uint32_t getPortState() const { return static_cast<uint32_t>(number("state")); }
    uint32_t getPortType() const { return static_cast<uint32_t>(number("type")); }
    uint32_t getPortSpeed() const
    {
        return static_cast<uint32_t>(number("speed"));
    } // a bit for each speed, as the next
    uint32_t getPortSupportedSpeed() const { return static_cast<uint32_t>(number("supportedSpeed")); }
    uint32_t getPortMaxFrameSize() const { return static_cast<uint32_t>(number("maxFrameSize")); }

    uint64_t getTxFrames() const { return number("txFrames"); }
    uint64_t getRxFrames() const { return number("rxFrames"); }
    uint64_t getTxWords() const { return number("txWords"); } // of four bytes
    uint64_t getRxWords() const { return number("rxWords"); }
    uint64_t getLIPCount() const { return number("lip"); }
    uint64_t getNOSCount() const { return number("nos"); }
    uint64_t getErrorFrames() const { return number("errorFrames"); }
    uint64_t getDumpedFrames() const { return number("dumpedFrames"); }
    uint64_t getLinkFailureCount() const { return number("linkFailures"); }
    uint64_t getLossOfSyncCount() const { return number("lossOfSync"); }
    uint64_t getLossOfSignalCount() const { return number("lossOfSignal"); }
    uint64_t getPrimitiveSeqProtocolErrCount() const { return number("protocolErrors"); }
    uint64_t getInvalidTxWordCount() const { return number("invalidTxWords"); }
    uint64_t getInvalidCRCCount() const { return number("invalidCRCs"); }

private:
    friend class FcHbaAdapter;
    uint64_t number(char const* name) const;

    std::string _wwn;
    std::map<std::string, uint64_t, std::less<>> _numbers;
};

// One function of a card; those of one card share its serial number.
class FcHbaAdapter {
public:
    virtual ~FcHbaAdapter() = default;

    int updateAll(); // the ports, in place; 0 when they could be read

    std::string nodeWWNtoString() { return text("nodeWWN"); }
    std::string getSerialNumber() const { return text("serialNumber"); }
    std::string getManufacturer() const { return text("manufacturer"); }
    std::string getModel() const { return text("model"); }
    std::string getModelDescription() const { return text("modelDescription"); }
    std::string getName() const { return text("name"); }
    std::string getHardwareVersion() const { return text("hardwareVersion"); }
    std::string getFWVersion() const { return text("firmwareVersion"); }
    std::string getDriverVersion() const { return text("driverVersion"); }
    std::string getOptionROMVersion() const { return text("optionROMVersion"); }
    physloc_t getPhysloc() const { return _location; }
    int getPCIInfo(pcidev_t& address) const; // 0 when filled

    std::vector<FcHbaPort> ports; // always as many, in the same order

private:
    friend class FcHbaMRA;
    explicit FcHbaAdapter(std::string const& pciAddress) : _pciAddress(pciAddress) {}
    void describe();
    std::string text(char const* name) const;

    std::string _pciAddress;
    std::map<std::string, std::string, std::less<>> _texts;
    physloc_t _location = BMC_physloc_NULL;
};

class FcHbaMRA {
public:
    explicit FcHbaMRA(Logger& logger) : _logger(logger) {}

    // New records, the caller's, that outlive the object; null after the last one. A status other than 0 tells of a
    // failure, of the record's adapter or, with null, of the search.
    FcHbaAdapter* getFirstData(FcHbaAdapterStatusEnum& status);
    FcHbaAdapter* getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status);

private:
    Logger _logger;
};
