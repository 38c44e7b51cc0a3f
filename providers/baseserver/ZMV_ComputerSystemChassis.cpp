#include "ZMV_ComputerSystemChassis.h"

namespace ZMV {

namespace {

using Data = ComputerSystemMRADataObject;

constexpr int rackMountChassis = 23;

// A list of one.
void addUnlessEmpty(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<std::string> const& text)
{
    if (text && !text->empty())
        instance.addProperty(name, textArray({*text}));
}

} // namespace

void ZMV_ComputerSystemChassis::addProperties(CmpiCpp::CmpiInstance& instance)
{
    addEach(instance, {"Caption", "Description"}, "Physical Package for this system");
    instance.addProperty("ElementName", valueOf(_data, &Data::getSystemProductName).value_or(className()));
    addIfKnown(instance, "Name", _data, &Data::getSystemProductName);
    addOperationalStatus(instance, okStatus("System is Functional"));
    instance.addProperty("Status", "OK");
    instance.addProperty("HealthState", uint16_t{5});
    instance.addProperty("Tag", tag());
    addIfKnown(instance, "UserTracking", _data, &Data::getSystemAssetTag);
    instance.addProperty("CreationClassName", className());
    addIfKnown(instance, "Manufacturer", _data, &Data::getManufacturer);
    addIfKnown(instance, "Model", _data, &Data::getSystemProductName);
    addIfKnown(instance, "ProductID", _data, &Data::getSystemProductID);
    addIfKnown(instance, "SerialNumber", _data, &Data::getSystemSerialNumber);
    addUnlessEmpty(instance, "VirtualSerialNumber", valueOf(_data, &Data::getSystemVirtualSerialNumber));
    addUnlessEmpty(instance, "VirtualUUID", valueOf(_data, &Data::getSystemVirtualUUID));
    if (auto const status = valueOf(_data, &Data::getTPMStatus))
        instance.addProperty("TPMModule", static_cast<uint16_t>(*status));
    addIfKnown(instance, "Version", _data, &Data::getSystemHWVersion);
    instance.addProperty("PoweredOn", true);
    instance.addProperty("RemovalConditions", uint16_t{2});
    instance.addProperty("PackageType", uint16_t{3});
    auto const type = valueOf<int>(_data, &Data::getChassisType);
    if (type)
        instance.addProperty("ChassisPackageType", static_cast<uint16_t>(*type));
    addIfKnown<std::string>(instance, "ChassisTypeDescription", _data, &Data::getChassisType);
    instance.addProperty("RackMountable", type == rackMountChassis ? uint16_t{1} : uint16_t{2});
}

} // namespace ZMV
