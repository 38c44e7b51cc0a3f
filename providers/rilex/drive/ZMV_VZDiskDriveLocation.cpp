#include "ZMV_VZDiskDriveLocation.h"

namespace ZMV {

namespace {

std::string makePhysicalPosition(Drive const& drive)
{
    auto const serialNumber = drive.initialRecord.getIdentity().serialNumber;
    return serialNumber.empty() ? drive.makeDeviceId() : serialNumber;
}

} // namespace

ZMV_VZDiskDriveLocation::ZMV_VZDiskDriveLocation(Publisher const& publisher, std::shared_ptr<Drive const> drive)
    : LocationElement(publisher, "ZMV_VZDiskDriveLocation", "ZMV_VZDiskDriveLocation", makePhysicalPosition(*drive)),
      _drive(std::move(drive))
{
}

void ZMV_VZDiskDriveLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t bay = 20;
    auto const drive = _drive->getRecord();
    auto const controllerModel =
        getValue(_drive->controller.getData(), &RilexControllerData::getModel).value_or("UNKNOWN");
    addSameValue(instance, {"Caption", "Description", "ElementName"},
                 controllerModel + " Physical Drive - " + describeLocation(drive));
    instance.addProperty("ElementLocationTag", std::to_string(drive.getBay()));
    instance.addProperty("ElementLocationTagDesc", bay);
}

} // namespace ZMV
