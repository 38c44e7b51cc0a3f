#include "ZMV_SASDiskDriveLocation.h"

namespace ZMV {

std::string ZMV_SASDiskDriveLocation::getPhysicalPosition() const
{
    auto const port = "Port:" + _drive.port;
    if (_drive.port.empty())
        return port + "-Location:unknown";
    if (!_drive.bay)
        return port + "-Device:" + std::to_string(_drive.phyDrvNumber);
    auto const box = _drive.boxNumber ? "-Box:" + std::to_string(_drive.boxNumber) : "";
    return port + box + "-bay:" + std::to_string(*_drive.bay);
}

void ZMV_SASDiskDriveLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description", "ElementName"}, _drive.locationText);
    if (_drive.port.empty())
        return;
    constexpr uint16_t bay = 20, device = 21;
    instance.addProperty("ElementLocationTag", std::to_string(_drive.bay.value_or(_drive.phyDrvNumber)));
    instance.addProperty("ElementLocationTagDesc", _drive.bay ? bay : device);
}

} // namespace ZMV
