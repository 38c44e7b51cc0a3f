#include "ZMV_VZDiskDriveLocation.h"

namespace ZMV {

namespace {

std::string positionOf(Drive const& drive)
{
    auto const serialNumber = drive.first.identity().serialNumber;
    return serialNumber.empty() ? drive.deviceId() : serialNumber;
}

} // namespace

ZMV_VZDiskDriveLocation::ZMV_VZDiskDriveLocation(Publisher const& publisher, std::shared_ptr<Drive const> drive)
    : LocationElement(publisher, "ZMV_VZDiskDriveLocation", "ZMV_VZDiskDriveLocation", positionOf(*drive)),
      _drive(std::move(drive))
{
}

void ZMV_VZDiskDriveLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t bay = 20;
    auto const drive = _drive->now();
    auto const controller = getValue(_drive->controller.data(), &RilexControllerData::getModel).value_or("UNKNOWN");
    addSameValue(instance, {"Caption", "Description", "ElementName"},
                 controller + " Physical Drive - " + placeOf(drive));
    instance.addProperty("ElementLocationTag", std::to_string(drive.getBay()));
    instance.addProperty("ElementLocationTagDesc", bay);
}

} // namespace ZMV
