#include "Processor.h"

#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

using Data = CPUMRADataObject;

// Processors count as worse than other elements do.
uint16_t healthOf(operationalStatus status)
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

Processor::Processor(Data const& given)
    : data(given),
      number(getValue(given, &Data::getProcNumber).value_or(0)),
      location(getValue<physloc_t>(given, &Data::getPhysLoc).value_or(BMC_physloc_NULL))
{
}

std::string Processor::position() const
{
    return ZMVPhysloc::physlocToHWLocation(location);
}

std::string Processor::description() const
{
    return getValue(data, &Data::getCpuDescription).value_or("");
}

operationalStatus Processor::status() const
{
    return getValue(data, &Data::getOperationalStatus).value_or(operationalStatus::unknown);
}

void Processor::addAllStatusProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("OperationalStatus", makeUint16Array({static_cast<uint16_t>(status())}));
    instance.addProperty("HealthState", healthOf(status()));
    instance.addProperty("StatusDescriptions", makeStringArray({opstatusToString(status())}));
}

void Processor::addCharacteristics(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t capableOf64Bit = 2, capableOf32Bit = 3;
    bool const has64Bit = getValue(data, &Data::get64BitCapable).value_or(false);
    instance.addProperty("Characteristics", has64Bit ? makeUint16Array({capableOf32Bit, capableOf64Bit})
                                                     : makeUint16Array({capableOf32Bit}));
}

} // namespace ZMV
