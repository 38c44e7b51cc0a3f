#include "DriveFirmware.h"

namespace ZMV {

DriveFirmware::DriveFirmware(Publisher const& by, std::string const& className, char const* title,
                             std::shared_ptr<Drive const> drive)
    : IdentifiedElement(by, className.c_str(), "VRT:" + className + '-' + drive->first.identity().serialNumber),
      _title(title),
      _drive(std::move(drive))
{
}

void DriveFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const drive = _drive->now();
    addFirmware(instance, _title, drive.getManufacturer());
    instance.addProperty("ElementName", _title);
    addState(instance, {operationalStatus::ok, _title + " Status: OK"});
    addVersionOf(instance, drive);
    addFirmwareTarget(instance, drive.getModel(), "Storage Device");
}

} // namespace ZMV
