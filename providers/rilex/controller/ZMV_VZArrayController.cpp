/*
 * Turns the published data of one controller into the properties of its array controller instance.
 * Values that the controller may not report go through addIfKnown() or, when the property needs a
 * 16-bit integer, addIfKnownAs(). The name and the overall status come from the shared Controller
 * object, so they agree with the other instances of the same controller.
 */
#include "ZMV_VZArrayController.h"

namespace ZMV {

namespace {

using Data = RilexControllerData;

// Chooses between two sets of properties. A split cache is described by separate write and read
// sizes, any other cache by the percentages for reading and writing.
void addCacheSize(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    // IsSplitCacheSupported is added only when it is true; otherwise the property is absent, not
    // false.
    if (data.checkSplitCacheSupported()) {
        instance.addProperty("IsSplitCacheSupported", true);
        addIfKnown(instance, "SplitWriteSize", data, &Data::getSplitWriteSize);
        addIfKnown(instance, "SplitReadSize", data, &Data::getSplitReadSize);
        addIfKnown(instance, "CacheSizeTotal", data, &Data::getCacheSizeTotal);
        addIfKnownAs<uint16_t>(instance, "ReadCacheStatus", data, &Data::getReadCacheStatus);
    } else {
        addIfKnown(instance, "CacheReadPercent", data, &Data::getCacheReadPercent);
        addIfKnown(instance, "CacheWritePercent", data, &Data::getCacheWritePercent);
        // Both branches fill CacheSizeTotal, but from different getters, so clients find the size
        // under one name for either kind of cache.
        addIfKnown(instance, "CacheSizeTotal", data, &Data::getCacheSizeInBytes);
    }
}

} // namespace

void ZMV_VZArrayController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notDedicated = 0;
    // One copy serves all the properties below, so they describe the same pass. If the controller
    // has stopped responding, its status values in this copy are unknown.
    auto const data = _controller.getData();
    instance.addProperty("ElementName", _controller.getName());
    instance.addProperty("NameFormat", "Other");
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({_controller.getName()}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    // The argument becomes the start of the status text, for example "Array controller Degraded".
    addHealthAndOperationalStatus(instance, _controller.getStatus("Array controller"));
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({notDedicated}));
    addIfKnownAs<uint16_t>(instance, "VTNSupported", data, &Data::getVTNSupportedType);
    addIfKnownAs<uint16_t>(instance, "RebuildPriority", data, &Data::getRebuildPriority);
    addIfKnownAs<uint16_t>(instance, "BatteryStatus", data, &Data::getBatteryStatus);
    addIfKnownAs<uint16_t>(instance, "CacheBoardPresent", data, &Data::getCacheBoardPresent);
    addIfKnownAs<uint16_t>(instance, "CacheHasBattery", data, &Data::getCacheHasBattery);
    addIfKnown(instance, "CacheParityReadErrors", data, &Data::getCacheParityReadErrors);
    addIfKnown(instance, "CacheParityWriteErrors", data, &Data::getCacheParityWriteErrors);
    addIfKnown(instance, "CacheSerialNumber", data, &Data::getCacheSerialNumber);
    addCacheSize(instance, data);
    addIfKnown(instance, "ControllerTemperature", data, &Data::getControllerTemperature);
    addIfKnown(instance, "CacheModuleTemperature", data, &Data::getCacheModuleTemperature);
    addIfKnown(instance, "SuperCapTemperature", data, &Data::getSuperCapTemperature);
    addIfKnownAs<uint16_t>(instance, "ExpandPriority", data, &Data::getExpandPriority);
    addIfKnown(instance, "NumberOfPorts", data, &Data::getNumberOfSASPorts);
    addIfKnown(instance, "NumberOfInternalPorts", data, &Data::getNumberOfSASInternalPorts);
    addIfKnown(instance, "NumberOfExternalPorts", data, &Data::getNumberOfSASExternalPorts);
    addIfKnownAs<uint16_t>(instance, "AcceleratorBackupPowerSource", data, &Data::getCacheBackupPowerSource);
    addIfKnownAs<uint16_t>(instance, "CacheStatus", data, &Data::getCacheStatus);
    addIfKnownAs<uint16_t>(instance, "CacheState", data, &Data::getCacheState);
    addIfKnownAs<uint16_t>(instance, "ControllerStatus", data, &Data::getControllerStatus);
}

} // namespace ZMV
