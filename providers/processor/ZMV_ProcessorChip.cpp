#include "ZMV_ProcessorChip.h"

namespace ZMV {

namespace {

using Data = CPUMRADataObject;

// Returns the value of the key property "Tag", for example "Intel Xeon (CPUSocket=1 on System Mainboard)".
std::string makeTag(Processor const& processor)
{
    return getValue(processor.data, &Data::getManufacturer).value_or("") + " " +
           getValue(processor.data, &Data::getFamilyDescription).value_or("") + " (" + processor.getLocationText() +
           ")";
}

} // namespace

ZMV_ProcessorChip::ZMV_ProcessorChip(Publisher const& publisher, std::shared_ptr<Processor const> const& processor)
    : PhysicalElement(publisher, "ZMV_ProcessorChip", makeTag(*processor)), _processor(processor)
{
}

void ZMV_ProcessorChip::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const model = "Model " + getValue<std::string>(_processor->data, &Data::getModel).value_or("0");
    auto const stepping = "Stepping " + getValue<std::string>(_processor->data, &Data::getStepping).value_or("0");

    addSameValue(instance, {"Caption", "Name", "ElementName"}, "Processor in " + _processor->getLocationText());
    _processor->addStatusProperties(instance);
    addIfKnown(instance, "Manufacturer", _processor->data, &Data::getManufacturer);
    instance.addProperty("Description", _processor->getDescription());
    instance.addProperty("Model", model);
    instance.addProperty("Version", model + " " + stepping);
    instance.addProperty("ProcessorChipRevision", stepping);
    instance.addProperty("PoweredOn", _processor->getStatus() == operationalStatus::ok);
    instance.addProperty("CanBeFRUed", true);
    instance.addProperty("RemovalConditions", uint16_t{3}); // 3: can only be removed while the server is off
}

} // namespace ZMV
