/*
 * Derives the version of carrier firmware from its revision number.
 */
#include "CarrierFirmware.h"

#include <algorithm>

namespace ZMV {

void CarrierFirmware::addVersionProperties(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const
{
    auto const revision = (drive.*_getRevision)();
    instance.addProperty("MajorVersion", static_cast<uint16_t>(revision));
    // An unknown revision of -1 becomes "0"; 7 becomes "7".
    instance.addProperty("VersionString", std::to_string(std::max(revision, 0)));
}

} // namespace ZMV
