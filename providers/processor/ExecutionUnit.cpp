#include "ExecutionUnit.h"

namespace ZMV {

ExecutionUnit::ExecutionUnit(Publisher const& publisher, char const* className,
                             std::shared_ptr<Processor const> const& processor, std::string const& place)
    : IdentifiedElement(publisher, className,
                        std::string("VRT:") + className + " Proc:" + std::to_string(processor->number) + " " + place),
      _processor(processor),
      _place("Processor:" + std::to_string(processor->number) + " " + place)
{
}

void ExecutionUnit::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName", "Name"}, _place);
    instance.addProperty("Description", _processor->description() + " (" + _place + ")");
    _processor->addAllStatusProperties(instance);
    addFixedEnabledState(instance, 2);
}

} // namespace ZMV
