#include "ZMV_ComputerSystem.h"

#include "ComputerSystemLedMRA.h"
#include "Records.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

using Data = ComputerSystemMRADataObject;

// Converts the state of an LED to a value of the property "LocationIndicator".
uint16_t toLocationIndicator(computerSystemLedStateEnum state)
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
    addIfKnown(instance, "PrimaryOwnerName", *_serverData, &Data::getPrimaryOwnerName);
    addIfKnown(instance, "PrimaryOwnerContact", *_serverData, &Data::getPrimaryOwnerContact);
    addIfKnown(instance, "PrimaryOwnerPager", *_serverData, &Data::getPrimaryOwnerPager);
    addIfKnown(instance, "SecondaryOwnerName", *_serverData, &Data::getSecondaryOwnerName);
    addIfKnown(instance, "SecondaryOwnerContact", *_serverData, &Data::getSecondaryOwnerContact);
    addIfKnown(instance, "SecondaryOwnerPager", *_serverData, &Data::getSecondaryOwnerPager);
    instance.addProperty("Roles", makeStringArray({"not set"}));
    instance.addProperty("EnabledState", uint16_t{5});    // not applicable
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("Status", "OK");
    addSameValue(instance, {"Description", "Caption"}, hostName);
    addTimeOfLastStateChange(instance, 0); // The provider doesn't record when the state has changed.
    if (auto const resettable = getValue(*_serverData, &Data::canSystemBeReset))
        instance.addProperty("ResetCapability", *resettable ? uint16_t{4} : uint16_t{3}); // 4: enabled, 3: disabled
    instance.addProperty("Dedicated", makeUint16Array({0}));
    addIdentifyingProperties(instance);

    _computerSystemMRA->updateSolutionInfo(*_serverData);
    addIfKnown(instance, "IncludedInSolution", *_serverData, &Data::getIncludedInSolution);
    if (auto const name = getValue(*_serverData, &Data::getSolutionName); name && !name->empty())
        instance.addProperty("SolutionName", *name);
    auto const locationIndicator = _locationIndicatorReader.getFreshResult(
        std::chrono::seconds(5), [this](auto const&) { return readLocationIndicator(); });
    addIfKnown(instance, "LocationIndicator", locationIndicator);
}

void ZMV_ComputerSystem::addIdentifyingProperties(CmpiInstance& instance) const
{
    auto const getText = [this](auto getter) { return getValue(*_serverData, getter).value_or(""); };
    std::pair<char const*, std::string> const identity[] = {
        {"CIM:GUID", getText(&Data::getSystemUUID)},
        {"CIM:MAC", getText(&Data::getSystemMACAddress)},
        {"CIM:Model:SerialNumber", getText(&Data::getSystemProductName) + ":" + getText(&Data::getSystemSerialNumber)},
        {"CIM:Tag", "1"},
        {"CIM:CorrelatableID", getText(&Data::getSystemCorrelatableId)},
        {"VRT:ProductID", getText(&Data::getSystemProductID)},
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
    addIfKnown(instance, "Model", *_serverData, &Data::getSystemProductName);
    addIfKnown(instance, "SerialNumber", *_serverData, &Data::getSystemSerialNumber);
    addIfKnown(instance, "IdentifyingNumber", *_serverData, &Data::getSystemUUID);
}

std::optional<uint16_t> ZMV_ComputerSystem::readLocationIndicator() const
{
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(_logger));
    std::optional<uint16_t> indicator;
    for (auto const& led : readAllRecords(*leds, _logger)) {
        auto const type = getValue(led, &ComputerSystemMRALedDataObject::getComputerSystemLedType);
        bool const isForIdentification =
            type == computerSystemLedTypeEnum::led1 || type == computerSystemLedTypeEnum::chassisIdentification;
        auto const state = getValue(led, &ComputerSystemMRALedDataObject::getComputerSystemLedState);
        if (isForIdentification && state)
            indicator = toLocationIndicator(*state);
        if (type == computerSystemLedTypeEnum::led1)
            break;
    }
    return indicator;
}

} // namespace ZMV
