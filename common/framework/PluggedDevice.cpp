#include "PluggedDevice.h"

#include "Location.h"
#include "ZMVPhysloc.h"

#include <utility>

using namespace CmpiCpp;

namespace ZMV {

PluggedDevice::PluggedDevice(Facts given, std::function<Answer()> readStatus)
    : facts(std::move(given)), _readStatus(std::move(readStatus))
{
    take(_readStatus());
}

// Two passes in a row make sure that a device has come or gone, but a busy BMC never tells that one was repaired.
void PluggedDevice::refresh()
{
    auto answer = _readStatus();
    bool const isRepeated = std::exchange(_inLastPass, answer.status) == answer.status;
    answer.isSure |= isRepeated && (answer.status == facts.absent || _status.last() == facts.absent);
    take(answer);
}

// What isn't sure counts as the first answer ever, and when it is no news.
void PluggedDevice::take(Answer const& answer)
{
    bool const isNews = _status.last().value_or(answer.status) != answer.status;
    bool const counts = answer.status != unknown && (answer.isSure || !isNews);
    _status.take(counts ? std::optional(answer.status) : std::nullopt);
    _isSure |= counts && answer.isSure;
}

std::string PluggedDevice::position() const
{
    return ZMVPhysloc::physlocToHWLocation(facts.location);
}

std::string PluggedDevice::id(char const* className) const
{
    return ZMVPhysloc::physlocToUniqueID(className, facts.identity, facts.number);
}

ElementStatus PluggedDevice::elementStatus(int status) const
{
    std::string const device = facts.kind;
    switch (status) {
    case ok: return {operationalStatus::ok, device + " is operating properly"};
    case degraded: return {operationalStatus::degraded, device + " is degraded"};
    case failed: return {operationalStatus::error, device + " has failed"};
    default: return {operationalStatus::unknown, device + " status is unknown"};
    }
}

PluggedDeviceElement::PluggedDeviceElement(Publisher const& by, char const* className,
                                           std::shared_ptr<PluggedDevice> device)
    : DeviceElement(by, className, device->id(className)), _device(std::move(device))
{
}

void PluggedDeviceElement::manageDynamic(Pass& pass)
{
    _device->refresh();
    auto const status = _device->status();
    bool const absent = status == _device->facts.absent;
    if (status == PluggedDevice::unknown || (absent && !_device->isSure()))
        return;
    _removedAfterFailure = absent && (_removedAfterFailure || _lastStatus == PluggedDevice::failed);
    if (status != _lastStatus) {
        _logger.info("%s: status %d, was %d", deviceId().c_str(), status, _lastStatus);
        for (auto const event : eventsOf({_lastStatus, status, _firstPass}))
            pass.raise(alertOf(event));
        _lastStatus = status;
        _lastStateChange = time(nullptr);
    }
    _firstPass = false;
}

PluggedModule::PluggedModule(Publisher const& by, char const* className, std::shared_ptr<PluggedDevice const> device,
                             uint16_t packageType)
    : PhysicalElement(by, className, device->id(className)), _device(std::move(device)), _packageType(packageType)
{
}

void PluggedModule::addProperties(CmpiInstance& instance) const
{
    constexpr uint16_t unknown = 0, whenOff = 3, whenOnOrOff = 4;
    auto const status = _device->elementStatus(_device->status());
    auto const hotPluggable = _device->facts.hotPluggable;
    addEach(instance, {"Name", "Caption", "ElementName"}, _device->label());
    addStatus(instance, status);
    instance.addProperty("Description", _device->description(status));
    instance.addProperty("PackageType", _packageType);
    instance.addProperty("RemovalConditions", !hotPluggable ? unknown : *hotPluggable ? whenOnOrOff : whenOff);
}

PluggedLocation::PluggedLocation(Publisher const& by, char const* className,
                                 std::shared_ptr<PluggedDevice const> device, char const* kind)
    : LocationElement(by, className, device->id(className), toText(device->facts.location)),
      _device(std::move(device)),
      _kind(kind)
{
}

void PluggedLocation::addProperties(CmpiInstance& instance) const
{
    auto const position = _device->position();
    auto const& name = _device->facts.name;
    addEach(instance, {"Caption", "ElementName"}, name + " at " + position);
    instance.addProperty("ElementLocationTag", position);
    instance.addProperty("ElementLocationTagDesc", uint16_t{0});
    instance.addProperty("Description", "The location of the " + std::string(_kind) + " " + name +
                                            ". Please refer to " + _kind + " position " + position +
                                            " printed on the system.");
    addLocationInformation(instance, _device->facts.location, _logger);
}

Bay::Bay(Publisher const& by, char const* className, std::shared_ptr<PluggedDevice const> device,
         char const* statusText)
    : PhysicalElement(by, className, device->id(className)), _device(std::move(device)), _statusText(statusText)
{
}

void Bay::addProperties(CmpiInstance& instance) const
{
    constexpr uint16_t proprietary = 6;
    instance.addProperty("Number", uint16_t{_device->facts.location.bytes[2]});
    addEach(instance, {"Name", "Description", "Caption", "ElementName"}, label());
    addStatus(instance, {operationalStatus::ok, _statusText});
    instance.addProperty("ConnectorLayout", proprietary);
}

PluggedSensor::PluggedSensor(Publisher const& by, char const* className, std::shared_ptr<PluggedDevice const> device,
                             char const* name, uint16_t sensorType, Read read)
    : DeviceElement(by, className, device->id(className)),
      _device(std::move(device)),
      _read(std::move(read)),
      _measures(_read()),
      _name(name),
      _sensorType(sensorType)
{
}

void PluggedSensor::addProperties(CmpiInstance& instance) const
{
    auto const status = std::string(_name) + " is operating properly";
    addEach(instance, {"Name", "Caption", "ElementName"}, label());
    addFixedState(instance);
    addStatus(instance, {operationalStatus::ok, status});
    instance.addProperty("Description", description() + ". " + status);
    instance.addProperty("PossibleStates", textArray({"Normal"}));
    instance.addProperty("CurrentState", "Normal");
    instance.addProperty("SensorType", _sensorType);
    instance.addProperty("RateUnits", uint16_t{0});
    instance.addProperty("UnitModifier", int32_t{0});
    if (auto const reading = _read()) {
        instance.addProperty("CurrentReading", reading->value);
        instance.addProperty("BaseUnits", reading->baseUnits);
    }
}

} // namespace ZMV
