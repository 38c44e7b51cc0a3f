#include "ZMV_ProcessorCapabilities.h"

namespace ZMV {

void ZMV_ProcessorCapabilities::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = CPUMRADataObject;
    auto const& data = _processor->data;
    addEach(instance, {"Caption", "Description", "ElementName"}, "Processor Capabilities");
    addAs<uint16_t>(instance, "NumberOfProcessorCores", data, &Data::getCoreCount);
    addAs<uint16_t>(instance, "NumberOfHardwareThreads", data, &Data::getThreadCount);
    instance.addProperty("ElementNameEditSupported", false);
    addIfKnown(instance, "VirtualizationTechnologyStatus", data, &Data::getVTStatus);
}

} // namespace ZMV
