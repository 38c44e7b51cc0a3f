/*
 * Builds the display names and device IDs of controllers and volumes from their records. The
 * longer names are put together from the shorter ones: getHbaName() joins the model name and the
 * slot caption with a space. The functions keep no state, so the same record gives the same text
 * in each class that uses it.
 */
#include "names.h"

namespace ZMV {

std::string getHbaModelName(SasHbaRecord const& hba)
{
    constexpr char const* models[] = {
        "SAS HBA",
        "JQ 8 Internal Port SAS HBA with RAID",
        "JQ 4 Internal Port SAS HBA with RAID",
        "JQ TK52Rv Host Bus Adapter",
        "JQ TK50Rv HBA",
        "JQ TK16Rv Host Bus Adapter",
        "JQ TK16v Host Bus Adapter",
        "JQ N330k Host Bus Adapter",
        "JQ N331 Host Bus Adapter",
        "JQ N310k Host Bus Adapter",
        "JQ N330 Host Bus Adapter",
        "JQ N332 Host Bus Adapter",
    };
    // The first entry belongs to code 2, so the order of the table matters. The 12 entries cover
    // codes 2 to 13: code 13 reads models[11], "JQ N332 Host Bus Adapter".
    return models[hba.modelCode - 2];
}

std::string getSlotCaption(SasHbaRecord const& hba)
{
    switch (hba.slotNumber) {
    case 0: return "in Embedded Slot";
    // This value marks an unknown slot and must not be printed as a number.
    case SasHbaRecord::slotUnknown: return "in Slot Unknown";
    default: return "in Slot " + std::to_string(hba.slotNumber);
    }
}

std::string getHbaName(SasHbaRecord const& hba)
{
    return getHbaModelName(hba) + ' ' + getSlotCaption(hba);
}

std::string getRaidLevelName(SasLogDrvRecord const& volume)
{
    switch (volume.raidLevel) {
    case SasRaidLevel::raid0: return "RAID 0";
    case SasRaidLevel::raid1: return "RAID 1";
    case SasRaidLevel::raid01: return "RAID 0+1";
    case SasRaidLevel::raid5: return "RAID 5";
    case SasRaidLevel::raid15: return "RAID 1+5";
    default: return "No RAID";
    }
}

std::string getLogicalVolumeName(SasLogDrvRecord const& volume)
{
    return "Logical Volume " + std::to_string(volume.logDrvNumber);
}

std::string getStorageVolumeDeviceID(SasLogDrvRecord const& volume)
{
    return "StorageVolume:" + std::to_string(volume.logDrvNumber);
}

std::string makeNumberedName(std::string const& className, std::initializer_list<uint32_t> numbers)
{
    auto name = className;
    for (auto const number : numbers)
        name += '-' + std::to_string(number);
    return name;
}

} // namespace ZMV
