#include "ZMV_BladeEnclosureCollection.h"

namespace ZMV {

void ZMV_BladeEnclosureCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const [status, text] = _enclosure->status();
    instance.addProperty("Description", "A collection of server blade enclosures with group aggregate status");
    addEach(instance, {"ElementName", "Caption"}, "Server Blade Enclosure Collection");
    instance.addProperty("GroupOperationalStatus", numberArray({static_cast<uint16_t>(status)}));
    instance.addProperty("GroupStatusDescriptions", textArray({text}));
}

} // namespace ZMV
