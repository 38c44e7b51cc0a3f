// Reads the Fibre Channel adapters (host bus adapters, HBA) of the server and their ports. MRA stands for managed
// resource adapter. States, types and speeds are the numbers of the SNIA Common HBA API.
#pragma once

#include "Logger.h"
#include "orbmc.h"
#include "pcidev.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

enum FcHbaAdapterStatusEnum : int { FCHBA_ADAPTER_OK = 0 };

// A port of an adapter. The functions return the data that was last read by FcHbaAdapter::updateAll(). Numbers that are
// unknown are 0.
class FcHbaPort {
public:
    std::string portWWNtoString() { return _wwn; }
    uint16_t getPortNumber() const { return static_cast<uint16_t>(getNumber("number")); }
    uint32_t getPortState() const { return static_cast<uint32_t>(getNumber("state")); }
    uint32_t getPortType() const { return static_cast<uint32_t>(getNumber("type")); }
    // The speeds are bit masks. Each bit stands for one speed.
    uint32_t getPortSpeed() const { return static_cast<uint32_t>(getNumber("speed")); }
    uint32_t getPortSupportedSpeed() const { return static_cast<uint32_t>(getNumber("supportedSpeed")); }
    uint32_t getPortMaxFrameSize() const { return static_cast<uint32_t>(getNumber("maxFrameSize")); }

    uint64_t getTxFrames() const { return getNumber("txFrames"); }
    uint64_t getRxFrames() const { return getNumber("rxFrames"); }
    uint64_t getTxWords() const { return getNumber("txWords"); } // A word has four bytes.
    uint64_t getRxWords() const { return getNumber("rxWords"); }
    uint64_t getLIPCount() const { return getNumber("lip"); } // LIP: loop initialization primitive
    uint64_t getNOSCount() const { return getNumber("nos"); } // NOS: not operational sequence
    uint64_t getErrorFrames() const { return getNumber("errorFrames"); }
    uint64_t getDumpedFrames() const { return getNumber("dumpedFrames"); }
    uint64_t getLinkFailureCount() const { return getNumber("linkFailures"); }
    uint64_t getLossOfSyncCount() const { return getNumber("lossOfSync"); }
    uint64_t getLossOfSignalCount() const { return getNumber("lossOfSignal"); }
    uint64_t getPrimitiveSeqProtocolErrCount() const { return getNumber("protocolErrors"); }
    uint64_t getInvalidTxWordCount() const { return getNumber("invalidTxWords"); }
    uint64_t getInvalidCRCCount() const { return getNumber("invalidCRCs"); }

private:
    friend class FcHbaAdapter;
    uint64_t getNumber(char const* name) const;

    std::string _wwn;
    std::map<std::string, uint64_t, std::less<>> _numbers;
};

// A PCI function of an adapter card. If a card has several functions, all of them have the serial number of the card.
// The data of the adapter is read only once. updateAll() reads the data of its ports again.
class FcHbaAdapter {
public:
    virtual ~FcHbaAdapter() = default;

    int updateAll(); // Reads the data of the ports again. Returns 0 on success.

    std::string nodeWWNtoString() { return getText("nodeWWN"); }
    std::string getSerialNumber() const { return getText("serialNumber"); }
    std::string getManufacturer() const { return getText("manufacturer"); }
    std::string getModel() const { return getText("model"); }
    std::string getModelDescription() const { return getText("modelDescription"); }
    std::string getName() const { return getText("name"); }
    std::string getHardwareVersion() const { return getText("hardwareVersion"); }
    std::string getFWVersion() const { return getText("firmwareVersion"); }
    std::string getDriverVersion() const { return getText("driverVersion"); }
    std::string getOptionROMVersion() const { return getText("optionROMVersion"); }
    physloc_t getPhysloc() const { return _location; }
    int getPCIInfo(pcidev_t& address) const; // returns 0 on success

    std::vector<FcHbaPort> ports; // The number and the order of the ports never change.

private:
    friend class FcHbaMRA;
    explicit FcHbaAdapter(std::string const& pciAddress) : _pciAddress(pciAddress) {}
    void initialize(); // Reads the data of the adapter and its ports.
    std::string getText(char const* name) const;

    std::string _pciAddress;
    std::map<std::string, std::string, std::less<>> _texts;
    physloc_t _location = BMC_physloc_NULL;
};

class FcHbaMRA {
public:
    explicit FcHbaMRA(Logger& logger) : _logger(logger) {}

    // getFirstData() returns the first adapter, and getNextData() returns the adapter after `previous`. If there is no
    // such adapter, they return null and set the status to 0. The caller must delete the returned adapter.
    //
    // On failure, these functions set the status to an error code. If they return an adapter nevertheless, some data of
    // this adapter is missing. getNextData() can still find the adapters after it.
    FcHbaAdapter* getFirstData(FcHbaAdapterStatusEnum& status);
    FcHbaAdapter* getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status);

private:
    Logger _logger;
};
