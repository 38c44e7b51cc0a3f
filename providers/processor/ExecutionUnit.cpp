#include "ExecutionUnit.h"

namespace ZMV {

ExecutionUnit::ExecutionUnit(Publisher const& publisher, char const* className,
                             std::shared_ptr<Processor const> const& processor, std::string const& position)
    : IdentifiedElement(publisher, className,
                        std::string("VRT:") + className + " Proc:" + std::to_string(processor->number) + " " +
                            position),
      _processor(processor),
      _name("Processor:" + std::to_string(processor->number) + " " + position)
{
}

void ExecutionUnit::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName", "Name"}, _name);
    instance.addProperty("Description", _processor->getDescription() + " (" + _name + ")");
    _processor->addStatusProperties(instance);
    addFixedEnabledState(instance, 2); // 2: enabled
}

} // namespace ZMV
