/*
 * Publishes what drive and carrier firmware have in common and leaves the version to the derived
 * classes.
 */
#include "DriveFirmware.h"

namespace ZMV {

// The base class is initialized before the members, so the serial number is read before the
// pointer is moved into _drive.
DriveFirmware::DriveFirmware(Publisher const& publisher, std::string const& className, char const* title,
                             std::shared_ptr<Drive const> drive)
    : IdentifiedElement(publisher, className.c_str(),
                        "VRT:" + className + '-' + drive->initialRecord.getIdentity().serialNumber),
      _title(title),
      _drive(std::move(drive))
{
}

void DriveFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const drive = _drive->getRecord();
    addFirmwareProperties(instance, _title, drive.getManufacturer());
    instance.addProperty("ElementName", _title);
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, _title + " Status: OK"});
    addVersionProperties(instance, drive);
    addFirmwareTargetModel(instance, drive.getModel(), "Storage Device");
}

} // namespace ZMV
