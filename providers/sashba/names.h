// Names and IDs that several CIM classes of this provider use.
#pragma once

#include "SasHbaMRA.h"

#include <string>

namespace ZMV {

std::string getHbaModelName(SasHbaRecord const& hba); // such as "JQ N332 Host Bus Adapter"
std::string getSlotCaption(SasHbaRecord const& hba);  // such as "in Slot 3"
std::string getHbaName(SasHbaRecord const& hba);      // such as "JQ N332 Host Bus Adapter in Slot 3"

std::string getRaidLevelName(SasLogDrvRecord const& volume);         // such as "RAID 1"
std::string getLogicalVolumeName(SasLogDrvRecord const& volume);     // such as "Logical Volume 1"
std::string getStorageVolumeDeviceID(SasLogDrvRecord const& volume); // such as "StorageVolume:1"

// Returns the class name and the numbers, separated by hyphens, such as "ZMV_SASDriveCage-0-1".
std::string makeNumberedName(std::string const& className, std::initializer_list<uint32_t> numbers);

} // namespace ZMV
