#include "ZMV_Processor.h"

#include "Pass.h"
#include "cpuAlerts.h"

namespace ZMV {

void ZMV_Processor::manageDynamic(Pass& pass)
{
    auto const status = _processor->getStatus();
    if (!pass.indicationsEnabled || status == _previousStatus)
        return;
    _previousStatus = status;
    if (auto const event = findEventForStatus(status))
        pass.raise(makeCpuAlert(*event, *_processor, getPath().str()));
}

void ZMV_Processor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = CPUMRADataObject;
    auto const& data = _processor->data;
    auto const addSpeedOrZero = [&](char const* name, int (Data::*getter)(unsigned int&) const) {
        instance.addProperty(name, getValue(data, getter).value_or(0)); // in MHz
    };

    addSameValue(instance, {"Caption", "ElementName", "Name"}, "Processor in " + _processor->getLocationText());
    instance.addProperty("Description", _processor->getDescription());
    _processor->addStatusProperties(instance);
    addFixedEnabledState(instance, 2); // 2: enabled
    addIfKnownAs<uint16_t>(instance, "CPUStatus", data, &Data::getCpuStatus);
    addIfKnownAs<uint16_t>(instance, "Family", data, &Data::getFamily);
    addSpeedOrZero("MaxClockSpeed", &Data::getMaxClockSpeed);
    addSpeedOrZero("CurrentClockSpeed", &Data::getCurrentClockSpeed);
    addIfKnownAs<uint16_t>(instance, "DataWidth", data, &Data::getDataWidth);
    addIfKnownAs<uint16_t>(instance, "AddressWidth", data, &Data::getAddressWidth);
    addSpeedOrZero("ExternalBusClockSpeed", &Data::getExternalClock);
    _processor->addCharacteristics(instance);
    addIfKnownAs<uint16_t>(instance, "NumberOfEnabledCores", data, &Data::getCoreEnabled);
    addIfKnown(instance, "Role", data, &Data::getRole);
    addIfKnown<std::string>(instance, "Stepping", data, &Data::getStepping);
    instance.addProperty("UniqueID", deviceId());
}

} // namespace ZMV
