#include "Pool.h"

namespace ZMV {

namespace {

uint64_t bytesOf(RilexState const& state, uint64_t (RilexPhysicalDisk::*blocks)() const)
{
    uint64_t bytes = 0;
    for (auto const& drive : lastOf(state.drives))
        bytes += (drive.*blocks)() * drive.getBlockSize();
    return bytes;
}

} // namespace

std::string poolId(char const* className, Controller const& controller, std::string const& array)
{
    return std::string(className) + '-' + std::to_string(controller.index) + (array.empty() ? "" : '-' + array);
}

void Pool::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName",
                         _controller.nameOrExternal() + (_array.empty() ? ": Primordial Pool" : ": Array " + _array));
    if (auto const serialNumber = getValue(_controller.data(), &RilexControllerData::getControllerSerialNumber))
        instance.addProperty("PoolID", *serialNumber + (_array.empty() ? "" : ':' + _array));
    instance.addProperty("TotalManagedSpace", bytesOf(*_controller.state, &RilexPhysicalDisk::getTotalBlocks));
    // What is left is told as it is now, not as the last pass found it.
    instance.addProperty("RemainingManagedSpace",
                         bytesOf(*_controller.hardware.current(), &RilexPhysicalDisk::getRemainingBlocks));
}

} // namespace ZMV
