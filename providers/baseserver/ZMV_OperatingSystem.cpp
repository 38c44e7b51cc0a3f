#include "ZMV_OperatingSystem.h"

using namespace CmpiCpp;

namespace ZMV {

using Data = ComputerSystemMRADataObject;

uint16_t ZMV_OperatingSystem::osType() const
{
    auto const type = valueOf(*_facts, &Data::getOSType);
    if (type == operatingSystemEnum::other)
        return 39; // VM
    return type == operatingSystemEnum::gnuLinux ? 36 : 0;
}

void ZMV_OperatingSystem::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("CSCreationClassName", computerSystemClass);
    path.addKey("CSName", ZMVUtil::getHostName());
    path.addKey("Name", valueOf(*_facts, &Data::getHostOSName).value_or("undefined"));
}

void ZMV_OperatingSystem::addProperties(CmpiInstance& instance) const
{
    auto const broker = ZMVUtil::broker();
    addIfKnown(instance, "ElementName", *_facts, &Data::getHostOSName);
    instance.addProperty("OSType", osType());
    instance.addProperty("EnabledState", uint16_t{2});
    instance.addProperty("RequestedState", uint16_t{0});
    instance.addProperty("PrimaryStatus", uint16_t{1});
    addStatus(instance, {operationalStatus::ok, "Operating System is operating properly"});
    addIfKnown(instance, "Description", *_facts, &Data::getHostOSDescription);
    addIfKnown(instance, "Version", *_facts, &Data::getHostOSVersion);
    addIfKnown(instance, "Caption", *_facts, &Data::getHostOSCaption);
    if (auto const time = valueOf(*_facts, &Data::getLastBootUpTime))
        instance.addProperty("LastBootUpTime", makeCmpiDateTime(broker, *time));
    addIfKnown(instance, "OtherTypeDescription", *_facts, &Data::getOtherTypeDescription);
    instance.addProperty("LocalDateTime", makeCurrentDateTime(broker));
}

} // namespace ZMV
