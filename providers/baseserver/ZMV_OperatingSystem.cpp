#include "ZMV_OperatingSystem.h"

using namespace CmpiCpp;

namespace ZMV {

using Data = ComputerSystemMRADataObject;

uint16_t ZMV_OperatingSystem::osType() const
{
    auto const type = valueOf(_data, &Data::getOSType);
    if (type == operatingSystemEnum::other)
        return 39; // VM
    return type == operatingSystemEnum::gnuLinux ? 36 : 0;
}

void ZMV_OperatingSystem::addKeys(CmpiObjectPath& path)
{
    path.addKey("CreationClassName", className());
    path.addKey("CSCreationClassName", computerSystemClass);
    path.addKey("CSName", ZMVUtil::getHostName());
    path.addKey("Name", valueOf(_data, &Data::getHostOSName).value_or("undefined"));
}

void ZMV_OperatingSystem::addProperties(CmpiInstance& instance)
{
    auto const broker = ZMVUtil::broker();
    addIfKnown(instance, "Name", _data, &Data::getHostOSName);
    addIfKnown(instance, "ElementName", _data, &Data::getHostOSName);
    instance.addProperty("CSCreationClassName", computerSystemClass);
    instance.addProperty("OSType", osType());
    instance.addProperty("EnabledState", uint16_t{2});
    instance.addProperty("RequestedState", uint16_t{0});
    instance.addProperty("Status", "OK");
    instance.addProperty("HealthState", uint16_t{5});
    instance.addProperty("PrimaryStatus", uint16_t{1});
    addOperationalStatus(instance, okStatus("Operating System is operating properly"));
    addIfKnown(instance, "Description", _data, &Data::getHostOSDescription);
    addIfKnown(instance, "Version", _data, &Data::getHostOSVersion);
    addIfKnown(instance, "Caption", _data, &Data::getHostOSCaption);
    if (auto const time = valueOf(_data, &Data::getLastBootUpTime))
        instance.addProperty("LastBootUpTime", makeCmpiDateTime(broker, *time));
    addIfKnown(instance, "OtherTypeDescription", _data, &Data::getOtherTypeDescription);
    instance.addProperty("LocalDateTime", makeCurrentDateTime(broker));
}

} // namespace ZMV
