/*
 * Describes where an adapter is installed, both as a short slot text and through the details
 * derived from its physical location.
 */
#include "ZMV_FCHBALocation.h"

#include "Location.h"

namespace ZMV {

void ZMV_FCHBALocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementLocationTag", _adapter->getLocationText());
    instance.addProperty("ElementLocationTagDesc", uint16_t{1});
    addLocationInformation(instance, _adapter->record->getPhysloc(), _logger);
}

} // namespace ZMV
