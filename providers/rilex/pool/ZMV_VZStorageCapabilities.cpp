#include "ZMV_VZStorageCapabilities.h"

#include <algorithm>

namespace ZMV {

namespace {

// Returns, for example, "in Slot 3". If the controller isn't in a slot, or if this is unknown, the number in the text
// is that of the controller: "Embedded 1", "External 1" or "UNKNOWN-1".
std::string describePlace(Controller const& controller)
{
    auto const index = std::to_string(controller.index);
    auto const slot = getValue(controller.getData(), &RilexControllerData::getPCISlotNumber);
    if (!slot)
        return "UNKNOWN-" + index;
    return *slot > 0 ? "in Slot " + std::to_string(*slot) : (*slot == 0 ? "Embedded " : "External ") + index;
}

} // namespace

void ZMV_VZStorageCapabilities::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t storagePool = 5;
    auto const dataDriveCount =
        std::ranges::count(getLastKnownRecords(_controller.publishedState->drives), RilexPhysicalDiskConfigEnum::data,
                           &RilexPhysicalDisk::getConfiguration);
    instance.addProperty("ElementName",
                         "Rilex " + describePlace(_controller) + (_arrayName.empty() ? "" : ": Array " + _arrayName));
    instance.addProperty("ElementType", storagePool);
    addSameValue(instance, {"DeltaReservationDefault", "DeltaReservationMax", "DeltaReservationMin"}, uint16_t{0});
    addSameValue(instance, {"DataRedundancyDefault", "DataRedundancyMax"}, uint16_t(dataDriveCount % 2 == 0 ? 2 : 1));
    instance.addProperty("DataRedundancyMin", uint16_t{1});
    addSameValue(instance, {"NoSinglePointOfFailure", "NoSinglePointOfFailureDefault"}, dataDriveCount >= 2);
    addSameValue(instance, {"PackageRedundancyDefault", "PackageRedundancyMax"},
                 uint16_t(std::min<std::ptrdiff_t>(dataDriveCount / 2, 2)));
    instance.addProperty("PackageRedundancyMin", uint16_t{0});
}

} // namespace ZMV
