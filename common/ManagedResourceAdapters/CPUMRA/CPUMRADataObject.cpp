#include "BmcVariable.h"
#include "CPUMRA.h"
#include "LittleEndian.h"
#include "LocationText.h"
#include "SmBios.h"

#include <charconv>
#include <sstream>

namespace {

constexpr uint16_t capableOf64Bit = 0x0004;

// Returns the number after the prefix, for example 2 for the prefix "Proc " and the text "Proc 2". If the text has
// another format, returns 0xFF, which means "unknown" in locations.
uint8_t parseNumberAfter(std::string const& prefix, std::string const& text)
{
    unsigned int number = 0xFF;
    if (text.starts_with(prefix))
        std::from_chars(text.data() + prefix.size(), text.data() + text.size(), number);
    return static_cast<uint8_t>(number);
}

ZMV::operationalStatus toOperationalStatus(uint8_t processorStatus)
{
    switch (processorStatus) {
    case 1:
    case 4: return ZMV::operationalStatus::ok;
    case 2: return ZMV::operationalStatus::stopped;
    case 3: return ZMV::operationalStatus::error;
    default: return ZMV::operationalStatus::unknown;
    }
}

// Extracts the model number from the signature that a processor returns for the CPUID instruction. In the families 6
// and 15, the model number has eight bits instead of four.
unsigned int getModelNumber(uint32_t signature)
{
    auto const family = signature >> 8 & 0x0F;
    auto const highBits = family == 6 || family == 15 ? signature >> 16 & 0x0F : 0;
    return highBits << 4 | (signature >> 4 & 0x0F);
}

// Returns table[code], or 0 if the table has no entry for this code.
template <size_t size>
unsigned int getEntryOrZero(uint8_t const (&table)[size], uint8_t code)
{
    return code < size ? table[code] : 0;
}

// These arrays convert codes of the SMBIOS tables to values of CIM properties. The code is the index.
constexpr uint8_t cacheTypes[] = {0, 1, 0, 2, 3, 4};
constexpr uint8_t associativities[] = {0, 1, 0, 2, 3, 4, 5, 6, 7};
constexpr uint8_t writePolicies[] = {3, 2, 4, 0};

// Returns a number for the kind of a cache. The location of a cache contains this number in the low four bits of its
// first byte.
uint8_t getCacheLocationKind(unsigned int level, std::string const& typeText)
{
    if (level != 1 && level != 2)
        return 0;
    if (typeText == "Instruction")
        return level == 1 ? 2 : 3;
    if (typeText == "Data")
        return level == 1 ? 5 : 6;
    return 0;
}

} // namespace

CPUMRACacheObject::CPUMRACacheObject(DmiCache const& record, unsigned int processorStatus)
    : _socketDesignation(record.socketDesignation),
      _status(processorStatus),
      _installedSize(record.installedSize * (record.granularity64K ? 64u : 1u)),
      _level(record.levelBits + 1u),
      _typeText(record.systemCacheTypeText),
      _type(getEntryOrZero(cacheTypes, record.systemCacheType)),
      _associativity(getEntryOrZero(associativities, record.associativity)),
      _writePolicy(getEntryOrZero(writePolicies, record.operationalMode))
{
    _location.bytes[0] |= getCacheLocationKind(_level, _typeText);
    _location.bytes[2] = parseNumberAfter("Processor ", _socketDesignation);
}

int CPUMRACacheObject::getPhysLoc(std::string& out) const
{
    return copyValue(formatLocation(_location), out);
}

int CPUMRACacheObject::getCacheDescription(std::string& out) const
{
    bool const typeIsKnown = _typeText == "Instruction" || _typeText == "Data" || _typeText == "Unified";
    return copyValue("Level " + std::to_string(_level) + " " + (typeIsKnown ? _typeText + " " : "") + "Cache", out);
}

CPUMRADataObject::CPUMRADataObject(Logger const& logger) : _logger(makeClassLogger(logger, "CPUMRADataObject")) {}

CPUMRADataObject::CPUMRADataObject(Logger const& logger, DmiProcessor const& record, unsigned int number)
    : CPUMRADataObject(logger)
{
    _number = number;
    _role = record.processorTypeText;
    _family = record.family;
    _familyDescription = record.familyText;
    _upgradeMethod = record.upgrade;
    _maxClockSpeed = record.maxSpeed;
    _currentClockSpeed = record.currentSpeed;
    _externalClock = record.externalClock;
    _width = record.characteristics & capableOf64Bit ? 64 : 32;
    _stepping = record.processorId[0] & 0x0F;
    _model = getModelNumber(readLittleEndian<uint32_t>(record.processorId, 0));
    _uniqueID = record.handle;
    _cpuStatus = record.processorStatus;
    _manufacturer = record.manufacturer;
    _serialNumber = record.serialNumber;
    _assetTag = record.assetTag;
    _partNumber = record.partNumber;
    _coreCount = record.coreCount;
    _coreEnabled = record.coreEnabled;
    _threadCount = record.threadCount;
    _operationalStatus = toOperationalStatus(record.processorStatus);
    _location.bytes[2] = parseNumberAfter("Proc ", record.socketDesignation);
}

void CPUMRADataObject::addVendorData(DmiVRTCPUInfo const& record)
{
    _bootstrap = record.oemStatus & 1;
    _bootCoreId = _bootstrap ? 0 : 0xFF;
    _location.bytes[2] = record.physSocketDesignator;
    _location.bytes[3] = record.physSlotDesignator;
}

int CPUMRADataObject::getPhysLoc(std::string& out) const
{
    return copyValue(formatLocation(_location), out);
}

int CPUMRADataObject::getCpuDescription(std::string& out) const
{
    std::ostringstream text;
    text << "Manufacturer: " << _manufacturer << (_manufacturer == "Intel" ? "(R) " : " ")
         << "Family: " << _familyDescription << " " << static_cast<float>(_currentClockSpeed) / 1000
         << "GHz (x86 Family " << _family << " Model " << _model << " Stepping " << _stepping << ")";
    return copyValue(text.str(), out);
}

int CPUMRADataObject::getVTStatus(bool& out) const
{
    // All data objects share this variable, because the BMC stores only one value for all processors.
    static SharedBmcVariable status("DVYVSK", "VTStatus", std::chrono::seconds(10));
    auto const variable = status.read(_logger).lastKnown();
    return copyValue(variable && (*variable)[12] & 0x04, out);
}
