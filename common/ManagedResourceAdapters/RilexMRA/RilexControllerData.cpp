/*
 * Turns a host record, the board's table entry and the PCI address into the values that the
 * getters return. The constructor normalizes the texts and looks up the location once; afterwards
 * the object changes only by assignment. The two copy functions derive variants for a controller
 * that doesn't respond or whose serial number is already taken. The text functions use a code as a
 * position in a table, so the tables must keep the order of the enumerators.
 */
#include "RilexControllerData.h"

#include "RilexIdentity.h"
#include "ZMVPhysloc.h"
#include "codeTexts.h"
#include "toValidText.h"

#include <cstdio>

namespace {

// The segment takes four hex digits, and bus, device and function take two each: segment 0, bus
// 0x5c, device 0, function 0 gives "NoSerialNum00005c0000". These 21 characters and the terminator
// fit into the buffer.
std::string makeSubstituteSerialNumber(pcidev_t const& address)
{
    char text[32];
    std::snprintf(text, sizeof text, "NoSerialNum%04hx%02hhx%02hhx%02hhx", static_cast<uint16_t>(address.segment),
                  static_cast<uint8_t>(address.bus), static_cast<uint8_t>(address.device),
                  static_cast<uint8_t>(address.function));
    return text;
}

constexpr char const* yesNoTexts[] = {"Unknown", "Yes", "No", "Not Available"};
constexpr char const* priorityTexts[] = {"Unknown", "Low", "Medium", "High", "Not Available"};

// The position is the state's number, starting at 0: "Cache Disabled Low Batteries" is 4 and the
// last text is 33. Inserting a text in the middle would shift the meaning of all later numbers.
constexpr char const* cacheStateTexts[] = {
    "None",
    "OK",
    "Redundant Controller Size Mismatch",
    "Cache Disabled Expand In Progress",
    "Cache Disabled Low Batteries",
    "Cache Disabled Low Resources",
    "Error Reading Cache Board",
    "Requires Reboot To EnableCache",
    "Disabled Run QRT",
    "Disabled Snapshot In Progress",
    "Error Writing Cache Board",
    "Wrong Cache Board Attached",
    "Possible Data Loss From Low Battery",
    "Error Detected Run QRT",
    "Valid Data In Cache Board Found",
    "Cache Disabled Capacitor Charge Is Low",
    "Cache Disabled Capacitor Is Not Attached",
    "Capacitor-Based Cache Module Backup Operation Failed",
    "Capacitor-Based Cache Module Restore Operation Failed",
    "Capacitor-Based Cache Module Hardware Failure",
    "Capacitor-Based Cache Module Capacitor Failed To Charge",
    "Cache Disabled Array Accelerator Board Not Attached",
    "Cache Disabled Low Batteries On Redundant Controller",
    "Cache Disabled VTN Not Enabled But VTN Volumes Found",
    "Cache Disabled Lumetta Flash Memory Erased",
    "Cache Disabled ECC Errors",
    "Cache Disabled ECC Errors At Post",
    "Cache Disabled Batteries Hot Removed",
    "Cache Disabled Not Enough Batteries",
    "Cache Disabled Unsupported Batteries",
    "Cache Disabled Incompatible Cache Module",
    "Cache Disabled Due To Unsaved Cache In The Controller",
    "Cache Module Disabled And Running At Failsafe Speed",
    "Cache Disabled Cache Module Not Supported By Firmware",
};

} // namespace

// Keeps a pointer to the board, so the board must outlive this object and its copies.
RilexControllerData::RilexControllerData(host::RaidController const& record, RilexBoard const& board,
                                         pcidev_t const& address)
    : _record(record), _board(&board), _address(address)
{
    _record.serialNumber = record.serialNumber.empty() ? makeSubstituteSerialNumber(address)
                                                       : ZMV::toValidText(removeBlanks(record.serialNumber));
    _record.fwVersion = ZMV::toValidText(record.fwVersion);
    _record.cacheSerialNumber = ZMV::toValidText(record.cacheSerialNumber);
    ZMV::ZMVPhysloc::getPCIPhysloc(address, _location);
}

int RilexControllerData::getPCIInfo(RilexControllerPCIInfo& info) const
{
    // The values follow the field order of RilexControllerPCIInfo. The casts are needed because
    // braces don't allow narrowing conversions.
    info = {_board->boardId, static_cast<uint32_t>(_address.segment), static_cast<uint8_t>(_address.bus),
            static_cast<uint8_t>(_address.device), static_cast<uint8_t>(_address.function)};
    return MRA_VALID;
}

int RilexControllerData::getPCISlotNumber(int& slot) const
{
    using ZMV::ZMVPhysloc;
    // Checked first, to keep an unknown location (-1) apart from a controller outside a slot (0).
    // For a controller in a slot, byte 2 of the location is the slot number.
    if (_location == BMC_physloc_NULL)
        return copyValue(-1, slot);
    return copyValue(ZMVPhysloc::getKind(_location) == ZMVPhysloc::inSlot ? _location.bytes[2] : 0, slot);
}

int RilexControllerData::getVZPorts(std::vector<std::string>& ports) const
{
    ports.clear();
    // Each kind of port is numbered from 1: two internal ports and one external port give "1I",
    // "2I", "1E".
    for (int i = 1; i <= _board->internalPorts; ++i)
        ports.push_back(std::to_string(i) + "I");
    for (int i = 1; i <= _board->externalPorts; ++i)
        ports.push_back(std::to_string(i) + "E");
    return MRA_VALID;
}

int RilexControllerData::getNumberOfSASPorts(uint16_t& count) const
{
    // The sum is an int but is stored in 16 bits, so both counts together must not exceed 65535.
    return copyValue(_board->internalPorts + _board->externalPorts, count);
}

RilexControllerData RilexControllerData::copyWithUnknownStatus() const
{
    auto data = *this;
    // The pointers must refer to the copy's record, or this const function couldn't write through
    // them. 0 means unknown in the enumerations of these five fields. The cache state isn't reset,
    // because its 0 means "None"; it keeps its last value, as do the temperatures.
    auto& record = data._record;
    for (auto* const state : {&record.operationalStatus, &record.status, &record.batteryStatus, &record.cacheStatus,
                              &record.readCacheStatus})
        *state = 0;
    return data;
}

RilexControllerData RilexControllerData::copyWithSubstituteSerialNumber() const
{
    auto data = *this;
    // The address differs between controllers, so two controllers that report the same number can
    // still be told apart.
    data._record.serialNumber = makeSubstituteSerialNumber(_address);
    return data;
}

std::string RilexControllerData::controllerStatusToStr(controllerStatusEnum status)
{
    // The getters cast the controller's number without a range check, so a status may lie outside
    // the named enumerators.
    return getCodeText({"Unknown", "Other", "OK", "Error"}, status, "illegal controller status value");
}

std::string RilexControllerData::operationalStatusToStr(controllerOperationalStatusEnum status)
{
    return getCodeText({"Unknown", "OK", "Degraded", "Error", "Removed"}, status, "illegal operational status value");
}

std::string RilexControllerData::batteryStatusToStr(batteryStatusEnum status)
{
    return getCodeText({"Unknown", "OK", "Failed", "Not Fully Charged", "Not Present"}, status,
                       "illegal battery status value");
}

std::string RilexControllerData::cacheBoardPresentToStr(cacheBoardPresentEnum present)
{
    return getCodeText(yesNoTexts, present, "illegal cache board present value");
}

std::string RilexControllerData::cacheHasBatteryToStr(cacheHasBatteryEnum present)
{
    return getCodeText(yesNoTexts, present, "illegal cache has battery value");
}

std::string RilexControllerData::cacheStatusToStr(cacheStatusEnum status)
{
    return getCodeText({"Unknown", "OK", "Temporarily Disabled", "Permanently Disabled", "Not Configured"}, status,
                       "illegal cache status value");
}

std::string RilexControllerData::cacheStateToStr(cacheStateEnum state)
{
    // The enumeration names just 0 and 1, but higher numbers arrive as cast values: 22 selects
    // "Cache Disabled Low Batteries On Redundant Controller".
    return getCodeText(cacheStateTexts, state, "illegal cache state value");
}

std::string RilexControllerData::rebuildPriorityToStr(rebuildPriorityEnum priority)
{
    return getCodeText(priorityTexts, priority, "illegal rebuild priority value");
}

std::string RilexControllerData::expandPriorityToStr(expandPriorityEnum priority)
{
    return getCodeText(priorityTexts, priority, "illegal expand priority value");
}
