#include "ExecutionUnit.h"

namespace ZMV {

ExecutionUnit::ExecutionUnit(Publisher const& by, char const* className,
                             std::shared_ptr<Processor const> const& processor, std::string const& place)
    : IdentifiedElement(by, className,
                        std::string("VRT:") + className + " Proc:" + std::to_string(processor->number) + " " + place),
      _processor(processor),
      _place("Processor:" + std::to_string(processor->number) + " " + place)
{
}

void ExecutionUnit::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName", "Name"}, _place);
    instance.addProperty("Description", _processor->description() + " (" + _place + ")");
    _processor->addStatus(instance);
    addFixedState(instance, 2);
}

} // namespace ZMV
