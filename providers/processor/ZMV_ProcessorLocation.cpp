#include "ZMV_ProcessorLocation.h"

#include "Location.h"
#include "ZMVPhysloc.h"

#include <utility>

namespace ZMV {

namespace {

// Returns the value of the property "PhysicalPosition", for example "1" for socket 1 on the system board, or "2:1" for
// socket 1 on processor board 2.
std::string makePhysicalPosition(physloc_t const& location)
{
    constexpr unsigned short processorBoard = 0;
    std::vector<std::string> values;
    std::vector<unsigned short> codes;
    ZMVPhysloc::createLocationInfoVectors(location, &values, &codes);
    if (codes.size() > 1 && codes[1] == processorBoard)
        std::swap(values[0], values[1]);
    std::string position;
    for (auto const& value : values)
        position += (position.empty() ? "" : ":") + value;
    return position;
}

} // namespace

ZMV_ProcessorLocation::ZMV_ProcessorLocation(Publisher const& publisher,
                                             std::shared_ptr<Processor const> const& processor)
    : LocationElement(publisher, "ZMV_ProcessorLocation",
                      ZMVPhysloc::physlocToUniqueID("ZMV_ProcessorLocation", processor->location,
                                                    static_cast<int>(processor->number)),
                      makePhysicalPosition(processor->location)),
      _processor(processor)
{
}

void ZMV_ProcessorLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const position = _processor->getLocationText();
    addSameValue(instance, {"Caption", "ElementName"}, "Processor in " + position);
    instance.addProperty("ElementLocationTag", position);
    instance.addProperty("ElementLocationTagDesc", uint16_t{14});
    instance.addProperty("Description", _processor->getDescription());
    addLocationInformation(instance, _processor->location, _logger);
}

} // namespace ZMV
