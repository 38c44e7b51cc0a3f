/*
 * Fills in the firmware instance of an enclosure from a single enclosure record, and leaves out
 * the version, the name and the target model when the record has no text for them.
 */
#include "ZMV_VZEnclosureFirmware.h"

namespace ZMV {

void ZMV_VZEnclosureFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const enclosure = _enclosure->getRecord();
    addFirmwareProperties(instance, "Storage Enclosure Processor Firmware", enclosure.getManufacturer());
    if (auto const& version = enclosure.getFWVersion(); !version.empty())
        addVersion(instance, version);
    if (auto const& model = enclosure.getModel(); !model.empty()) {
        instance.addProperty("ElementName", model);
        addFirmwareTargetModel(instance, model, "Storage Device");
    }
}

} // namespace ZMV
