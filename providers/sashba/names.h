// Names in which the classes of this provider agree.
#pragma once

#include "SasHbaMRA.h"

#include <string>

namespace ZMV {

std::string getHbaModelName(SasHbaRecord const& hba);
std::string getSlotCaption(SasHbaRecord const& hba); // "in Slot 3"
std::string getHbaName(SasHbaRecord const& hba);     // both

std::string getRaidLevelName(SasLogDrvRecord const& volume);     // "RAID 1"
std::string getLogicalVolumeName(SasLogDrvRecord const& volume); // "Logical Volume 1"
std::string getStorageVolumeDeviceID(SasLogDrvRecord const& volume);

// "ZMV_SASDriveCage-0-1": the class and numbers below it.
std::string numberedName(std::string const& className, std::initializer_list<uint32_t> numbers);

} // namespace ZMV
