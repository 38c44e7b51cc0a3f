/*
 * Tracks the status of a removable device and publishes it through several CIM elements that share
 * one PluggedDevice. In each pass, PluggedDeviceElement::manageDynamic() makes the device read its
 * hardware. The reading goes through updateStatus(), which may confirm it, to storeReading(),
 * which accepts it or counts it as a failed attempt. manageDynamic() then turns a changed status
 * into alerts. The module, location, bay and sensor elements only read the shared device, so
 * exactly one PluggedDeviceElement must drive it.
 */
#include "PluggedDevice.h"

#include "Location.h"
#include "ZMVPhysloc.h"

#include <utility>

using namespace CmpiCpp;

namespace ZMV {

PluggedDevice::PluggedDevice(Attributes deviceAttributes, std::function<StatusReading()> readStatus)
    : attributes(std::move(deviceAttributes)), _readStatus(std::move(readStatus))
{
    // Gives the elements a status before the first pass. This reading isn't stored in
    // _statusInLastPass, so it can't help to confirm the reading of the first pass.
    storeReading(_readStatus());
}

void PluggedDevice::updateStatus()
{
    // A busy BMC may be unable to confirm the status that it reports. Accept an unconfirmed status if it shows that the
    // device has been removed or inserted, and if the last pass has read the same status. Don't accept other changes
    // without confirmation, because a busy BMC may report again and again that a failed device works.
    auto reading = _readStatus();
    // Remembers each reading, even one that is rejected below. If the last known status is ok and
    // two passes read an unconfirmed absentStatus, the first counts as a failed attempt and the
    // second is accepted. After a failure, an unconfirmed ok is rejected however often it repeats.
    bool const isRepeated = std::exchange(_statusInLastPass, reading.status) == reading.status;
    reading.isConfirmed |=
        isRepeated && (reading.status == attributes.absentStatus || _status.lastKnown() == attributes.absentStatus);
    storeReading(reading);
}

// Stores a status that has been read from the hardware. If an unconfirmed status differs from the last known status, it
// is treated like a failed attempt to read the status.
void PluggedDevice::storeReading(StatusReading const& reading)
{
    // Without a last known status, the reading is compared with itself and so is no change. The
    // first known status is therefore accepted even if it is unconfirmed, but
    // _wasStatusEverConfirmed stays false.
    bool const isChange = _status.lastKnown().value_or(reading.status) != reading.status;
    bool const isValid = reading.status != unknown && (reading.isConfirmed || !isChange);
    _status.update(isValid ? std::optional(reading.status) : std::nullopt);
    _wasStatusEverConfirmed |= isValid && reading.isConfirmed;
}

std::string PluggedDevice::getPosition() const
{
    return ZMVPhysloc::physlocToHWLocation(attributes.location);
}

std::string PluggedDevice::makeId(char const* className) const
{
    return ZMVPhysloc::physlocToUniqueID(className, attributes.identity, attributes.number);
}

ElementStatus PluggedDevice::toElementStatus(int status) const
{
    std::string const device = attributes.kind;
    // Codes without a case of their own, such as 0, are reported as unknown.
    switch (status) {
    case ok: return {operationalStatus::ok, device + " is operating properly"};
    case degraded: return {operationalStatus::degraded, device + " is degraded"};
    case failed: return {operationalStatus::error, device + " has failed"};
    default: return {operationalStatus::unknown, device + " status is unknown"};
    }
}

// The base class is initialised before the members, so makeId() still uses the pointer before it
// is moved into _device. The other constructors below rely on the same order.
PluggedDeviceElement::PluggedDeviceElement(Publisher const& publisher, char const* className,
                                           std::shared_ptr<PluggedDevice> device)
    : DeviceElement(publisher, className, device->makeId(className)), _device(std::move(device))
{
}

void PluggedDeviceElement::manageDynamic(Pass& pass)
{
    _device->updateStatus();
    auto const status = _device->getStatus();
    bool const isAbsent = status == _device->attributes.absentStatus;
    // Leaves all fields as they are, so a period without a known status raises no alerts. The next
    // known status is compared with the one before the gap, and _firstPass stays true until a pass
    // gets beyond this point.
    if (status == PluggedDevice::unknown || (isAbsent && !_device->wasStatusEverConfirmed()))
        return;
    // Must run before _lastStatus is overwritten below. The change from failed to absent sets the
    // flag, later passes keep it while the bay is empty, and any present device clears it.
    _removedAfterFailure = isAbsent && (_removedAfterFailure || _lastStatus == PluggedDevice::failed);
    if (status != _lastStatus) {
        _logger.info("%s: status %d, was %d", deviceId().c_str(), status, _lastStatus);
        // Events are found from the old status, the new status and whether this is the first pass
        // with a known status, so the fields are updated only after the loop.
        for (auto const event : findEvents({_lastStatus, status, _firstPass}))
            pass.raise(makeAlert(event));
        _lastStatus = status;
        _lastStateChange = time(nullptr);
    }
    _firstPass = false;
}

PluggedModule::PluggedModule(Publisher const& publisher, char const* className,
                             std::shared_ptr<PluggedDevice const> device, uint16_t packageType)
    : PhysicalElement(publisher, className, device->makeId(className)),
      _device(std::move(device)),
      _packageType(packageType)
{
}

void PluggedModule::addProperties(CmpiInstance& instance) const
{
    constexpr uint16_t unknown = 0, whenOff = 3, whenOnOrOff = 4;
    auto const status = _device->toElementStatus(_device->getStatus());
    auto const hotPluggable = _device->attributes.hotPluggable;
    addSameValue(instance, {"Name", "Caption", "ElementName"}, _device->getLabel());
    addAllStatusProperties(instance, status);
    instance.addProperty("Description", _device->getDescription(status));
    instance.addProperty("PackageType", _packageType);
    // An empty optional gives 0, true gives 4 and false gives 3.
    instance.addProperty("RemovalConditions", !hotPluggable ? unknown : *hotPluggable ? whenOnOrOff : whenOff);
}

PluggedLocation::PluggedLocation(Publisher const& publisher, char const* className,
                                 std::shared_ptr<PluggedDevice const> device, char const* kind)
    : LocationElement(publisher, className, device->makeId(className), formatLocation(device->attributes.location)),
      _device(std::move(device)),
      _kind(kind)
{
}

void PluggedLocation::addProperties(CmpiInstance& instance) const
{
    auto const position = _device->getPosition();
    auto const& name = _device->attributes.name;
    addSameValue(instance, {"Caption", "ElementName"}, name + " at " + position);
    instance.addProperty("ElementLocationTag", position);
    instance.addProperty("ElementLocationTagDesc", uint16_t{0});
    instance.addProperty("Description", "The location of the " + std::string(_kind) + " " + name +
                                            ". Please refer to " + _kind + " position " + position +
                                            " printed on the system.");
    addLocationInformation(instance, _device->attributes.location, _logger);
}

Bay::Bay(Publisher const& publisher, char const* className, std::shared_ptr<PluggedDevice const> device,
         char const* statusText)
    : PhysicalElement(publisher, className, device->makeId(className)),
      _device(std::move(device)),
      _statusText(statusText)
{
}

// The status is always OK with the fixed text from the constructor, whatever the state of the
// device, because the bay itself is described here. Derived classes can change the label through
// getLabel().
void Bay::addProperties(CmpiInstance& instance) const
{
    constexpr uint16_t proprietary = 6;
    instance.addProperty("Number", uint16_t{_device->attributes.location.bytes[2]});
    addSameValue(instance, {"Name", "Description", "Caption", "ElementName"}, getLabel());
    addAllStatusProperties(instance, {operationalStatus::ok, _statusText});
    instance.addProperty("ConnectorLayout", proprietary);
}

PluggedSensor::PluggedSensor(Publisher const& publisher, char const* className,
                             std::shared_ptr<PluggedDevice const> device, char const* name, uint16_t sensorType,
                             ReadMeasurement readMeasurement)
    : DeviceElement(publisher, className, device->makeId(className)),
      _device(std::move(device)),
      _readMeasurement(std::move(readMeasurement)),
      _hasMeasured(_readMeasurement()),
      _name(name),
      _sensorType(sensorType)
{
}

void PluggedSensor::addProperties(CmpiInstance& instance) const
{
    auto const status = std::string(_name) + " is operating properly";
    addSameValue(instance, {"Name", "Caption", "ElementName"}, getLabel());
    addFixedEnabledState(instance);
    addAllStatusProperties(instance, {operationalStatus::ok, status});
    instance.addProperty("Description", getDescription() + ". " + status);
    instance.addProperty("PossibleStates", makeStringArray({"Normal"}));
    instance.addProperty("CurrentState", "Normal");
    instance.addProperty("SensorType", _sensorType);
    instance.addProperty("RateUnits", uint16_t{0});
    instance.addProperty("UnitModifier", int32_t{0});
    // Takes a new measurement for each request instead of using a stored one. If it fails, the
    // instance is published without CurrentReading and BaseUnits.
    if (auto const reading = _readMeasurement()) {
        instance.addProperty("CurrentReading", reading->value);
        instance.addProperty("BaseUnits", reading->baseUnits);
    }
}

} // namespace ZMV
