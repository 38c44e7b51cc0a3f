#include "ZMV_ProcessorCapabilities.h"

namespace ZMV {

void ZMV_ProcessorCapabilities::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = CPUMRADataObject;
    auto const& data = _processor->data;
    addSameValue(instance, {"Caption", "Description", "ElementName"}, "Processor Capabilities");
    addIfKnownAs<uint16_t>(instance, "NumberOfProcessorCores", data, &Data::getCoreCount);
    addIfKnownAs<uint16_t>(instance, "NumberOfHardwareThreads", data, &Data::getThreadCount);
    instance.addProperty("ElementNameEditSupported", false);
    addIfKnown(instance, "VirtualizationTechnologyStatus", data, &Data::getVTStatus);
}

} // namespace ZMV
