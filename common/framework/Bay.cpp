/*
 * Implements what the classes around a bay and its device share. Each object holds its own copy of
 * the Bay, whose readStatus callback supplies the live status. The device and the module store
 * what manageDynamic() last read, and its result tells whether the object is shown; the location
 * stores nothing and asks afresh. Only the device raises alerts: it compares the new status with
 * the stored one, which therefore has to be overwritten last.
 */
#include "Bay.h"

#include "Location.h"
#include "ZMVPhysloc.h"

using namespace CmpiCpp;

namespace ZMV {

std::vector<char const*> deviceIdFirst()
{
    return {"DeviceID", "CreationClassName", "SystemCreationClassName", "SystemName"};
}

void addFixedState(CmpiInstance& instance)
{
    instance.addProperty("EnabledState", uint16_t{5});    // not applicable
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("EnabledDefault", uint16_t{2});  // enabled
}

std::string Bay::position() const
{
    return ZMVPhysloc::physlocToHWLocation(location);
}

std::string Bay::id(std::string const& className) const
{
    return ZMVPhysloc::physlocToUniqueID(className, identity, number);
}

StatusPresentation Bay::presentation(int status) const
{
    std::string const device = kind;
    switch (status) {
    case BayStatus::ok: return okStatus(device + " is operating properly");
    case BayStatus::degraded: return {3, device + " is degraded", 10, "Degraded"};
    case BayStatus::failed: return {6, device + " has failed", 20, "Error"};
    // Every other code ends up here, including the one for an absent device if it is none of the
    // three above.
    default: return {0, device + " status is unknown", 0, "Unknown"};
    }
}

BayDevice::BayDevice(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay)
    : DeviceElement(logger, nameSpace, className), _bay(bay)
{
}

bool BayDevice::manageDynamic(Pass const& pass)
{
    logger().info("manageDynamic()");
    logger().info("indicationsEnabled: %d", pass.indicationsEnabled);
    auto const status = _bay.readStatus();
    if (!status) {
        // A failed read leaves the device shown and raises no alert. _firstPass stays set, so the
        // first value that can be read later is still reported with atStart.
        if (_firstPass)
            _status = unreadableAtStart();
        return true;
    }
    logger().info("old status: %d", _status);
    logger().info("new status: %d", *status);

    bool const absent = *status == _bay.absent;
    // Has to run before _status is overwritten, because it looks at the previous status. If absent
    // is 4, the readings 3, 4, 4, 1 give false, true, true, false: the flag outlasts further
    // absent passes and is cleared once the device is back.
    _removedAfterFailure = absent && (_removedAfterFailure || _status == BayStatus::failed);
    if (*status != _status) {
        if (absent)
            logger().info("%s now invisible", getPath().str().c_str());
        // _status begins as ok, so a first reading of 1 doesn't get here, while a first reading of
        // 3 is passed on as a change from 1 to 3 with atStart set.
        sendAlerts({_status, *status, _firstPass}, pass);
        _status = *status;
        _lastStateChange = time(nullptr);
    }
    _firstPass = false;
    return !absent;
}

void BayDevice::addTimeOfLastStateChange(CmpiInstance& instance) const
{
    auto const broker = ZMVUtil::broker();
    // _lastStateChange is 0 until the first change is seen. Published as an ordinary time, that
    // would read as the beginning of 1970.
    instance.addProperty("TimeOfLastStateChange", _lastStateChange ? makeCmpiDateTime(broker, _lastStateChange)
                                                                   : makeCmpiDateTime(broker, 0, true));
}

BayModule::BayModule(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay)
    : PhysicalElement(logger, nameSpace, className), _bay(bay)
{
}

bool BayModule::manageDynamic(Pass const&)
{
    logger().info("manageDynamic()");
    auto const status = _bay.readStatus();
    // Without a reading the module stays published and keeps its last status for the texts.
    if (!status)
        return true;
    logger().info("old status: %d", _status);
    logger().info("new status: %d", *status);
    _status = *status;
    return _status != _bay.absent;
}

void BayModule::addPackage(CmpiInstance& instance, uint16_t packageType) const
{
    constexpr uint16_t unknown = 0, whenOff = 3, whenOnOrOff = 4;
    instance.addProperty("PackageType", packageType);
    // The outer test asks whether the answer is known, the inner one what it is: true gives 4,
    // false gives 3, no value gives 0.
    if (_bay.hotPluggable)
        instance.addProperty("RemovalConditions", *_bay.hotPluggable ? whenOnOrOff : whenOff);
    else
        instance.addProperty("RemovalConditions", unknown);
}

BayLocation::BayLocation(Logger const& logger, std::string const& nameSpace, std::string const& className,
                         Bay const& bay, char const* kind, Begin begin)
    : Element(logger, nameSpace, className), _bay(bay), _kind(kind), _begin(begin)
{
}

bool BayLocation::manageDynamic(Pass const&)
{
    logger().info("manageDynamic()");
    // An empty reading is not equal to the absent code, so the location stays published while the
    // status can't be read.
    return !_bay.isAbsent();
}

void BayLocation::addKeys(CmpiObjectPath& path)
{
    path.addKey("PhysicalPosition", toText(_bay.location));
    path.addKey("Name", _bay.id(className()));
}

std::vector<char const*> BayLocation::leadingKeys()
{
    if (_begin == Begin::withName)
        return {"Name", "PhysicalPosition"};
    return {"PhysicalPosition", "Name"};
}

void BayLocation::addProperties(CmpiInstance& instance)
{
    auto const position = _bay.position();
    auto const addCaption = [&] { addEach(instance, {"Caption", "ElementName"}, _bay.deviceName + " at " + position); };

    // The caption is added either here or further down, never twice: _begin has just two values,
    // and each one selects the position that its class needs in the order of properties.
    if (_begin == Begin::withPosition)
        addCaption();
    instance.addProperty("ElementLocationTag", position);
    instance.addProperty("ElementLocationTagDesc", uint16_t{0});
    if (_begin == Begin::withName)
        addCaption();
    instance.addProperty("Description", "The location of the " + std::string(_kind) + " " + _bay.deviceName +
                                            ". Please refer to " + _kind + " position " + position +
                                            " printed on the system.");
    addLocationInformation(instance, _bay.location, logger());
}

BaySlot::BaySlot(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay,
                 char const* statusText)
    : PhysicalElement(logger, nameSpace, className), _bay(bay), _statusText(statusText)
{
}

void BaySlot::addProperties(CmpiInstance& instance)
{
    instance.addProperty("Number", uint16_t{_bay.location.bytes[2]});
    instance.addProperty("Tag", tag());
    addEach(instance, {"Name", "Description", "Caption", "ElementName"}, label());
    // The text is fixed at construction and the status is ok in any case; the live status of the
    // device is not consulted for the bay.
    addStatus(instance, okStatus(_statusText));
    instance.addProperty("ConnectorLayout", uint16_t{6});
}

BaySensor::BaySensor(Logger const& logger, std::string const& nameSpace, std::string const& className, Bay const& bay,
                     char const* name, uint16_t sensorType)
    : DeviceElement(logger, nameSpace, className), _bay(bay), _name(name), _sensorType(sensorType)
{
}

void BaySensor::addProperties(CmpiInstance& instance)
{
    auto const status = okStatus(std::string(_name) + " is operating properly");
    addEach(instance, {"Name", "Caption", "ElementName"}, label());
    addFixedState(instance);
    addStatus(instance, status);
    instance.addProperty("Description", description() + ". " + status.text);
    instance.addProperty("PossibleStates", textArray({"Normal"}));
    instance.addProperty("CurrentState", "Normal");
    instance.addProperty("SensorType", _sensorType);
    instance.addProperty("RateUnits", uint16_t{0});
    instance.addProperty("UnitModifier", int32_t{0});
    // Without a reading both properties are left out, so a value is not published without its
    // unit.
    if (auto const reading = read()) {
        instance.addProperty("CurrentReading", reading->value);
        instance.addProperty("BaseUnits", reading->baseUnits);
    }
}

} // namespace ZMV
