#include "ZMV_VZStorageExtent.h"

#include "driveStatus.h"

namespace ZMV {

void ZMV_VZStorageExtent::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 2, rebuild = 11;
    auto const drive = _drive->getRecord();
    auto const isRebuilding = drive.getStatus() == RilexPhysicalDiskStatusEnum::rebuilding;
    instance.addProperty("Name", drive.getSerialNumber());
    instance.addProperty("ElementName", describeLocation(drive));
    addHealthAndOperationalStatus(instance, getExtentStatusMeaning(drive.getStatus()));
    instance.addProperty("ExtentStatus", makeUint16Array({isRebuilding ? rebuild : notApplicable}));
    addFixedEnabledState(instance);
    instance.addProperty("BlockSize", uint64_t{drive.getBlockSize()});
    instance.addProperty("ConsumableBlocks", drive.getTotalBlocks());
    instance.addProperty("NumberOfBlocks", drive.getTotalBlocks());
    instance.addProperty("Primordial", true);
    if (auto const hours = drive.getTotalPowerOnHours())
        instance.addProperty("TotalPowerOnHours", hours);
}

} // namespace ZMV
