#include "ZMV_ComputerSystemChassis.h"

namespace ZMV {

namespace {

using Data = ComputerSystemMRADataObject;

constexpr int rackMountChassis = 23; // value of "ChassisPackageType"

// Adds an array property with the text as its only element. Adds no property if the text is empty or unknown.
void addNonEmptyTextAsArray(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<std::string> const& text)
{
    if (text && !text->empty())
        instance.addProperty(name, makeStringArray({*text}));
}

} // namespace

void ZMV_ComputerSystemChassis::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description"}, "Physical Package for this system");
    instance.addProperty("ElementName", getValue(*_serverData, &Data::getSystemProductName).value_or(chassisClass));
    addIfKnown(instance, "Name", *_serverData, &Data::getSystemProductName);
    addAllStatusProperties(instance, {operationalStatus::ok, "System is Functional"});
    addIfKnown(instance, "UserTracking", *_serverData, &Data::getSystemAssetTag);
    addIfKnown(instance, "Manufacturer", *_serverData, &Data::getManufacturer);
    addIfKnown(instance, "Model", *_serverData, &Data::getSystemProductName);
    addIfKnown(instance, "ProductID", *_serverData, &Data::getSystemProductID);
    addIfKnown(instance, "SerialNumber", *_serverData, &Data::getSystemSerialNumber);
    addNonEmptyTextAsArray(instance, "VirtualSerialNumber",
                           getValue(*_serverData, &Data::getSystemVirtualSerialNumber));
    addNonEmptyTextAsArray(instance, "VirtualUUID", getValue(*_serverData, &Data::getSystemVirtualUUID));
    addIfKnownAs<uint16_t>(instance, "TPMModule", *_serverData, &Data::getTPMStatus);
    addIfKnown(instance, "Version", *_serverData, &Data::getSystemHWVersion);
    instance.addProperty("PoweredOn", true);
    instance.addProperty("RemovalConditions", uint16_t{2});
    instance.addProperty("PackageType", uint16_t{3});
    auto const type = getValue<int>(*_serverData, &Data::getChassisType);
    if (type)
        instance.addProperty("ChassisPackageType", static_cast<uint16_t>(*type));
    addIfKnown<std::string>(instance, "ChassisTypeDescription", *_serverData, &Data::getChassisType);
    instance.addProperty("RackMountable", type == rackMountChassis ? uint16_t{1} : uint16_t{2}); // 1: yes, 2: no
}

} // namespace ZMV
