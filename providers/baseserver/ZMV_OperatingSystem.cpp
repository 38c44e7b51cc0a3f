#include "ZMV_OperatingSystem.h"

using namespace CmpiCpp;

namespace ZMV {

using Data = ComputerSystemMRADataObject;

void ZMV_OperatingSystem::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("CSCreationClassName", computerSystemClass);
    path.addKey("CSName", ZMVUtil::getHostName());
    path.addKey("Name", getValue(*_serverData, &Data::getHostOSName).value_or("undefined"));
}

void ZMV_OperatingSystem::addProperties(CmpiInstance& instance) const
{
    auto const broker = ZMVUtil::broker();
    addIfKnown(instance, "ElementName", *_serverData, &Data::getHostOSName);
    instance.addProperty("OSType", getCimOSType(*_serverData));
    instance.addProperty("EnabledState", uint16_t{2});
    instance.addProperty("RequestedState", uint16_t{0});
    instance.addProperty("PrimaryStatus", uint16_t{1});
    addAllStatusProperties(instance, {operationalStatus::ok, "Operating System is operating properly"});
    addIfKnown(instance, "Description", *_serverData, &Data::getHostOSDescription);
    addIfKnown(instance, "Version", *_serverData, &Data::getHostOSVersion);
    addIfKnown(instance, "Caption", *_serverData, &Data::getHostOSCaption);
    if (auto const time = getValue(*_serverData, &Data::getLastBootUpTime).value_or(0)) // 0 means unknown
        instance.addProperty("LastBootUpTime", makeCmpiDateTime(broker, time));
    addIfKnown(instance, "OtherTypeDescription", *_serverData, &Data::getOtherTypeDescription);
    instance.addProperty("LocalDateTime", makeCurrentDateTime(broker));
}

} // namespace ZMV
