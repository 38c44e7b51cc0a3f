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
// unknown are 0. Ports can't be copied, because this library has no function for it on real servers.
class FcHbaPort {
public:
    FcHbaPort() = default;
    FcHbaPort(FcHbaPort&&) = default;

    std::string portWWNtoString();
    uint16_t getPortNumber() const;
    uint32_t getPortState() const;
    uint32_t getPortType() const;
    // The speeds are bit masks. Each bit stands for one speed.
    uint32_t getPortSpeed() const;
    uint32_t getPortSupportedSpeed() const;
    uint32_t getPortMaxFrameSize() const;

    uint64_t getTxFrames() const;
    uint64_t getRxFrames() const;
    uint64_t getTxWords() const; // A word has four bytes.
    uint64_t getRxWords() const;
    uint64_t getLIPCount() const; // LIP: loop initialization primitive
    uint64_t getNOSCount() const; // NOS: not operational sequence
    uint64_t getErrorFrames() const;
    uint64_t getDumpedFrames() const;
    uint64_t getLinkFailureCount() const;
    uint64_t getLossOfSyncCount() const;
    uint64_t getLossOfSignalCount() const;
    uint64_t getPrimitiveSeqProtocolErrCount() const;
    uint64_t getInvalidTxWordCount() const;
    uint64_t getInvalidCRCCount() const;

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
    virtual ~FcHbaAdapter();

    int updateAll(); // Reads the data of the ports again. Returns 0 on success.

    std::string nodeWWNtoString();
    std::string getSerialNumber() const;
    std::string getManufacturer() const;
    std::string getModel() const;
    std::string getModelDescription() const;
    std::string getName() const;
    std::string getHardwareVersion() const;
    std::string getFWVersion() const;
    std::string getDriverVersion() const;
    std::string getOptionROMVersion() const;
    physloc_t getPhysloc() const;
    int getPCIInfo(pcidev_t& address) const; // returns 0 on success

    std::vector<FcHbaPort> ports; // The number and the order of the ports never change.

private:
    friend class FcHbaMRA;
    explicit FcHbaAdapter(std::string const& pciAddress);
    void initialize(); // Reads the data of the adapter and its ports.
    std::string getText(char const* name) const;

    std::string _pciAddress;
    std::map<std::string, std::string, std::less<>> _texts;
    physloc_t _location = BMC_physloc_NULL;
};

class FcHbaMRA {
public:
    explicit FcHbaMRA(Logger& logger);
    ~FcHbaMRA();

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
