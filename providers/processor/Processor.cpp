#include "Processor.h"

#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

using Data = CPUMRADataObject;

// Returns the value of "HealthState" for a processor with this status. For failed and stopped processors, the value is
// more severe than that of other failed and stopped devices, which use ZMVUtil::opstatusToHealthState().
uint16_t getHealthState(operationalStatus status)
{
    switch (status) {
    case operationalStatus::ok: return 5;
    case operationalStatus::stopped: return 15;          // minor failure
    case operationalStatus::predictedFailure: return 20; // major failure
    case operationalStatus::error: return 25;            // critical failure
    default: return 0;
    }
}

} // namespace

Processor::Processor(Data const& record)
    : data(record),
      number(getValue(record, &Data::getProcNumber).value_or(0)),
      location(getValue<physloc_t>(record, &Data::getPhysLoc).value_or(BMC_physloc_NULL))
{
}

std::string Processor::getLocationText() const
{
    return ZMVPhysloc::physlocToHWLocation(location);
}

std::string Processor::getDescription() const
{
    return getValue(data, &Data::getCpuDescription).value_or("");
}

operationalStatus Processor::getStatus() const
{
    return getValue(data, &Data::getOperationalStatus).value_or(operationalStatus::unknown);
}

void Processor::addStatusProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("OperationalStatus", makeUint16Array({static_cast<uint16_t>(getStatus())}));
    instance.addProperty("HealthState", getHealthState(getStatus()));
    instance.addProperty("StatusDescriptions", makeStringArray({opstatusToString(getStatus())}));
}

void Processor::addCharacteristics(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t capableOf64Bit = 2, capableOf32Bit = 3;
    bool const has64Bit = getValue(data, &Data::get64BitCapable).value_or(false);
    instance.addProperty("Characteristics", has64Bit ? makeUint16Array({capableOf32Bit, capableOf64Bit})
                                                     : makeUint16Array({capableOf32Bit}));
}

} // namespace ZMV
