#include "ZMV_ComputerSystemChassis.h"

namespace ZMV {

namespace {

using Data = ComputerSystemMRADataObject;

constexpr int rackMountChassis = 23;

// A list of one.
void addUnlessEmpty(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<std::string> const& text)
{
    if (text && !text->empty())
        instance.addProperty(name, makeStringArray({*text}));
}

} // namespace

void ZMV_ComputerSystemChassis::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description"}, "Physical Package for this system");
    instance.addProperty("ElementName", getValue(*_facts, &Data::getSystemProductName).value_or(chassisClass));
    addIfKnown(instance, "Name", *_facts, &Data::getSystemProductName);
    addAllStatusProperties(instance, {operationalStatus::ok, "System is Functional"});
    addIfKnown(instance, "UserTracking", *_facts, &Data::getSystemAssetTag);
    addIfKnown(instance, "Manufacturer", *_facts, &Data::getManufacturer);
    addIfKnown(instance, "Model", *_facts, &Data::getSystemProductName);
    addIfKnown(instance, "ProductID", *_facts, &Data::getSystemProductID);
    addIfKnown(instance, "SerialNumber", *_facts, &Data::getSystemSerialNumber);
    addUnlessEmpty(instance, "VirtualSerialNumber", getValue(*_facts, &Data::getSystemVirtualSerialNumber));
    addUnlessEmpty(instance, "VirtualUUID", getValue(*_facts, &Data::getSystemVirtualUUID));
    addIfKnownAs<uint16_t>(instance, "TPMModule", *_facts, &Data::getTPMStatus);
    addIfKnown(instance, "Version", *_facts, &Data::getSystemHWVersion);
    instance.addProperty("PoweredOn", true);
    instance.addProperty("RemovalConditions", uint16_t{2});
    instance.addProperty("PackageType", uint16_t{3});
    auto const type = getValue<int>(*_facts, &Data::getChassisType);
    if (type)
        instance.addProperty("ChassisPackageType", static_cast<uint16_t>(*type));
    addIfKnown<std::string>(instance, "ChassisTypeDescription", *_facts, &Data::getChassisType);
    instance.addProperty("RackMountable", type == rackMountChassis ? uint16_t{1} : uint16_t{2});
}

} // namespace ZMV
