#include "ZMV_Processor.h"

#include "Pass.h"
#include "cpuAlerts.h"

namespace ZMV {

void ZMV_Processor::manageDynamic(Pass& pass)
{
    auto const status = _processor->status();
    if (!pass.indicationsEnabled || status == _reported)
        return;
    _reported = status;
    if (auto const event = eventOf(status))
        pass.raise(cpuAlert(*event, *_processor, getPath().str()));
}

void ZMV_Processor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = CPUMRADataObject;
    auto const& data = _processor->data;
    auto const addSpeed = [&](char const* name, int (Data::*getter)(unsigned int&) const) {
        instance.addProperty(name, getValue(data, getter).value_or(0)); // MHz
    };

    addSameValue(instance, {"Caption", "ElementName", "Name"}, "Processor in " + _processor->position());
    instance.addProperty("Description", _processor->description());
    _processor->addAllStatusProperties(instance);
    addFixedEnabledState(instance, 2);
    addIfKnownAs<uint16_t>(instance, "CPUStatus", data, &Data::getCpuStatus);
    addIfKnownAs<uint16_t>(instance, "Family", data, &Data::getFamily);
    addSpeed("MaxClockSpeed", &Data::getMaxClockSpeed);
    addSpeed("CurrentClockSpeed", &Data::getCurrentClockSpeed);
    addIfKnownAs<uint16_t>(instance, "DataWidth", data, &Data::getDataWidth);
    addIfKnownAs<uint16_t>(instance, "AddressWidth", data, &Data::getAddressWidth);
    addSpeed("ExternalBusClockSpeed", &Data::getExternalClock);
    _processor->addCharacteristics(instance);
    addIfKnownAs<uint16_t>(instance, "NumberOfEnabledCores", data, &Data::getCoreEnabled);
    addIfKnown(instance, "Role", data, &Data::getRole);
    addIfKnown<std::string>(instance, "Stepping", data, &Data::getStepping);
    instance.addProperty("UniqueID", deviceId());
}

} // namespace ZMV
