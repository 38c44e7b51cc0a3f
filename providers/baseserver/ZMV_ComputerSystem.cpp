#include "ZMV_ComputerSystem.h"

#include "ComputerSystemLedMRA.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

using Data = ComputerSystemMRADataObject;

uint16_t indicatorOf(computerSystemLedStateEnum state)
{
    switch (state) {
    case computerSystemLedStateEnum::on: return 2;
    case computerSystemLedStateEnum::off: return 3;
    case computerSystemLedStateEnum::blinking: return 5;
    default: return 0;
    }
}

} // namespace

void ZMV_ComputerSystem::addKeys(CmpiObjectPath& path)
{
    path.addKey("CreationClassName", className());
    path.addKey("Name", ZMVUtil::getHostName());
}

void ZMV_ComputerSystem::addProperties(CmpiInstance& instance)
{
    auto const hostName = ZMVUtil::getHostName();
    instance.addProperty("ElementName", hostName);
    instance.addProperty("NameFormat", "DNSName");
    addIfKnown(instance, "PrimaryOwnerName", _data, &Data::getPrimaryOwnerName);
    addIfKnown(instance, "PrimaryOwnerContact", _data, &Data::getPrimaryOwnerContact);
    addIfKnown(instance, "PrimaryOwnerPager", _data, &Data::getPrimaryOwnerPager);
    addIfKnown(instance, "SecondaryOwnerName", _data, &Data::getSecondaryOwnerName);
    addIfKnown(instance, "SecondaryOwnerContact", _data, &Data::getSecondaryOwnerContact);
    addIfKnown(instance, "SecondaryOwnerPager", _data, &Data::getSecondaryOwnerPager);
    instance.addProperty("Roles", textArray({"not set"}));
    instance.addProperty("EnabledState", uint16_t{5});    // not applicable
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("Status", "OK");
    addEach(instance, {"Description", "Caption"}, hostName);
    instance.addProperty("TimeOfLastStateChange", makeCmpiDateTime(ZMVUtil::broker(), 0, true));
    if (auto const resettable = valueOf(_data, &Data::canSystemBeReset))
        instance.addProperty("ResetCapability", *resettable ? uint16_t{4} : uint16_t{3}); // enabled : disabled
    instance.addProperty("Dedicated", numberArray({0}));
    addIdentity(instance);

    _computerSystemMRA->updateSolutionInfo(_data);
    addIfKnown(instance, "IncludedInSolution", _data, &Data::getIncludedInSolution);
    if (auto const name = valueOf(_data, &Data::getSolutionName); name && !name->empty())
        instance.addProperty("SolutionName", *name);
    addIfKnown(instance, "LocationIndicator", locationIndicator());
}

void ZMV_ComputerSystem::addIdentity(CmpiInstance& instance) const
{
    auto const text = [this](auto getter) { return valueOf(_data, getter).value_or(""); };
    std::pair<char const*, std::string> const identity[] = {
        {"CIM:GUID", text(&Data::getSystemUUID)},
        {"CIM:MAC", text(&Data::getSystemMACAddress)},
        {"CIM:Model:SerialNumber", text(&Data::getSystemProductName) + ":" + text(&Data::getSystemSerialNumber)},
        {"CIM:Tag", "1"},
        {"CIM:CorrelatableID", text(&Data::getSystemCorrelatableId)},
        {"VRT:ProductID", text(&Data::getSystemProductID)},
        {"VRT:ZMVTarget", "x86-vmwarehost"},
    };
    std::vector<std::string> descriptions;
    std::vector<std::string> values;
    for (auto const& [description, value] : identity) {
        descriptions.push_back(description);
        values.push_back(value);
    }
    instance.addProperty("IdentifyingDescriptions", textArray(descriptions));
    instance.addProperty("OtherIdentifyingInfo", textArray(values));
    addIfKnown(instance, "Model", _data, &Data::getSystemProductName);
    addIfKnown(instance, "SerialNumber", _data, &Data::getSystemSerialNumber);
    addIfKnown(instance, "IdentifyingNumber", _data, &Data::getSystemUUID);
}

// The server's own identifying LED decides; without one, the last identification sensor of its chassis.
std::optional<uint16_t> ZMV_ComputerSystem::locationIndicator()
{
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(logger()));
    if (!leds) {
        logger().error("failed to get computerSystemLedMRA from factory");
        return std::nullopt;
    }
    std::optional<uint16_t> indicator;
    ComputerSystemMRALedDataObject led(logger());
    for (int result = leds->getFirstData(false, led); result == 0; result = leds->getNextData(false, led)) {
        auto const type = valueOf(led, &ComputerSystemMRALedDataObject::getComputerSystemLedType);
        bool const identifies =
            type == computerSystemLedTypeEnum::led1 || type == computerSystemLedTypeEnum::chassisIdentification;
        auto const state = valueOf(led, &ComputerSystemMRALedDataObject::getComputerSystemLedState);
        if (identifies && state)
            indicator = indicatorOf(*state);
        if (type == computerSystemLedTypeEnum::led1)
            break;
    }
    return indicator;
}

} // namespace ZMV
