/*
 * Publishes the name, the ID and the capacity of a storage pool, for the primordial pool and the
 * array pool alike. An empty array name selects the primordial variant of each text. Both pools
 * report the same capacity, because the sums run over all drives of the controller.
 */
#include "Pool.h"

namespace ZMV {

namespace {

// The member function pointer lets one loop add up either the total or the remaining blocks. Each
// drive's count is multiplied by its own block size, so drives with different block sizes can be
// mixed: 1000 blocks of 512 bytes and 100 of 4096 give 921600. Without drives, the sum is 0.
uint64_t sumBytes(RilexState const& state, uint64_t (RilexPhysicalDisk::*getBlocks)() const)
{
    uint64_t bytes = 0;
    for (auto const& drive : getLastKnownRecords(state.drives))
        bytes += (drive.*getBlocks)() * drive.getBlockSize();
    return bytes;
}

} // namespace

std::string makePoolId(char const* className, Controller const& controller, std::string const& arrayName)
{
    return std::string(className) + '-' + std::to_string(controller.index) + (arrayName.empty() ? "" : '-' + arrayName);
}

void Pool::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _controller.getNameAssumingExternal() +
                                            (_arrayName.empty() ? ": Primordial Pool" : ": Array " + _arrayName));
    // PoolID is left out if the serial number is unknown. With serial number "S1", the primordial
    // pool gets "S1" and array "1" gets "S1:1".
    if (auto const serialNumber = getValue(_controller.getData(), &RilexControllerData::getControllerSerialNumber))
        instance.addProperty("PoolID", *serialNumber + (_arrayName.empty() ? "" : ':' + _arrayName));
    instance.addProperty("TotalManagedSpace",
                         sumBytes(*_controller.publishedState, &RilexPhysicalDisk::getTotalBlocks));
    // Unlike the total space, the remaining space is taken from the newest data, without waiting for the next pass.
    instance.addProperty("RemainingManagedSpace",
                         sumBytes(*_controller.hardware.getState(), &RilexPhysicalDisk::getRemainingBlocks));
}

} // namespace ZMV
