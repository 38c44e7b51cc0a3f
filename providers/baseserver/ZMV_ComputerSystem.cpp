#include "ZMV_ComputerSystem.h"

#include "ComputerSystemLedMRA.h"
#include "Records.h"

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

void ZMV_ComputerSystem::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("Name", ZMVUtil::getHostName());
}

void ZMV_ComputerSystem::addProperties(CmpiInstance& instance) const
{
    auto const hostName = ZMVUtil::getHostName();
    instance.addProperty("ElementName", hostName);
    instance.addProperty("NameFormat", "DNSName");
    addIfKnown(instance, "PrimaryOwnerName", *_facts, &Data::getPrimaryOwnerName);
    addIfKnown(instance, "PrimaryOwnerContact", *_facts, &Data::getPrimaryOwnerContact);
    addIfKnown(instance, "PrimaryOwnerPager", *_facts, &Data::getPrimaryOwnerPager);
    addIfKnown(instance, "SecondaryOwnerName", *_facts, &Data::getSecondaryOwnerName);
    addIfKnown(instance, "SecondaryOwnerContact", *_facts, &Data::getSecondaryOwnerContact);
    addIfKnown(instance, "SecondaryOwnerPager", *_facts, &Data::getSecondaryOwnerPager);
    instance.addProperty("Roles", makeStringArray({"not set"}));
    instance.addProperty("EnabledState", uint16_t{5});    // not applicable
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("Status", "OK");
    addSameValue(instance, {"Description", "Caption"}, hostName);
    addTimeOfLastStateChange(instance, 0);
    if (auto const resettable = getValue(*_facts, &Data::canSystemBeReset))
        instance.addProperty("ResetCapability", *resettable ? uint16_t{4} : uint16_t{3}); // enabled : disabled
    instance.addProperty("Dedicated", makeUint16Array({0}));
    addIdentity(instance);

    _computerSystemMRA->updateSolutionInfo(*_facts);
    addIfKnown(instance, "IncludedInSolution", *_facts, &Data::getIncludedInSolution);
    if (auto const name = getValue(*_facts, &Data::getSolutionName); name && !name->empty())
        instance.addProperty("SolutionName", *name);
    auto const light =
        _lightReader.getFreshResult(std::chrono::seconds(20), [this](auto const&) { return locationIndicator(); });
    addIfKnown(instance, "LocationIndicator", light);
}

void ZMV_ComputerSystem::addIdentity(CmpiInstance& instance) const
{
    auto const text = [this](auto getter) { return getValue(*_facts, getter).value_or(""); };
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
    instance.addProperty("IdentifyingDescriptions", makeStringArray(descriptions));
    instance.addProperty("OtherIdentifyingInfo", makeStringArray(values));
    addIfKnown(instance, "Model", *_facts, &Data::getSystemProductName);
    addIfKnown(instance, "SerialNumber", *_facts, &Data::getSystemSerialNumber);
    addIfKnown(instance, "IdentifyingNumber", *_facts, &Data::getSystemUUID);
}

// The server's own identifying LED decides; without one, the last identification sensor of its chassis.
std::optional<uint16_t> ZMV_ComputerSystem::locationIndicator() const
{
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(_logger));
    std::optional<uint16_t> indicator;
    for (auto const& led : readAllRecords(*leds, _logger)) {
        auto const type = getValue(led, &ComputerSystemMRALedDataObject::getComputerSystemLedType);
        bool const identifies =
            type == computerSystemLedTypeEnum::led1 || type == computerSystemLedTypeEnum::chassisIdentification;
        auto const state = getValue(led, &ComputerSystemMRALedDataObject::getComputerSystemLedState);
        if (identifies && state)
            indicator = indicatorOf(*state);
        if (type == computerSystemLedTypeEnum::led1)
            break;
    }
    return indicator;
}

} // namespace ZMV
