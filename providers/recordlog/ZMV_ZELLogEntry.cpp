#include "ZMV_ZELLogEntry.h"

#include "ZMV_ZELRecordLog.h"

namespace ZMV {

namespace {

using Entry = ZELMRADataObject;
using Owner = ComputerSystemMRADataObject;

std::string getRecordId(Entry const& entry)
{
    return getValue(entry, &Entry::getRecordID).value_or("");
}

void addTimeIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<long> const& time)
{
    if (time)
        instance.addProperty(name, CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *time));
}

} // namespace

ZMV_ZELLogEntry::ZMV_ZELLogEntry(Publisher const& publisher, std::unique_ptr<Entry const> entry,
                                 std::shared_ptr<LogOwner const> owner)
    : IdentifiedElement(publisher, "ZMV_ZELLogEntry", "VRT:ZMV_ZELLogEntry:" + getRecordId(*entry)),
      _entry(std::move(entry)),
      _description(getValue(*_entry, &Entry::getDescription).value_or("")),
      _owner(std::move(owner))
{
}

int ZMV_ZELLogEntry::getNumber() const
{
    return getValue(*_entry, &Entry::getEventNumber).value_or(-1);
}

void ZMV_ZELLogEntry::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("RecordID", getRecordId(*_entry));
    addTimeIfKnown(instance, "CreationTimestamp", getValue(*_entry, &Entry::getTimestamp));
    addTimeIfKnown(instance, "UpdateTimestamp", getValue(*_entry, &Entry::getUpdateTimestamp));
    instance.addProperty("RawData", ZMVUtil::stringToUint8Array(getValue(*_entry, &Entry::getData).value_or("")));
    addIfKnownAs<uint16_t>(instance, "Severity", *_entry, &Entry::getSeverity);
    addIfKnownAs<uint32_t>(instance, "OccurrenceCount", *_entry, &Entry::getOccurrenceCount);
    instance.addProperty("Description", _description);
    instance.addProperty("LogInstanceID", ZMV_ZELRecordLog::id);
    instance.addProperty("LogName", ZMV_ZELRecordLog::name);
    addSameValue(instance, {"ElementName", "Caption"}, "ZEL record log entry " + getRecordId(*_entry));
    instance.addProperty("RecordDataType", uint16_t{3});
    instance.addProperty("MajorClass", uint16_t{18});
    instance.addProperty("MinorClass", uint16_t{2});
    instance.addProperty("OSType", getCimOSType(_owner->data));
    addIfKnown(instance, "SystemSerialNumber", _owner->data, &Owner::getSystemSerialNumber);
    addIfKnown(instance, "SystemProductID", _owner->data, &Owner::getSystemProductID);
    addIfKnown(instance, "SystemModel", _owner->data, &Owner::getSystemProductName);
    instance.addProperty("SystemName", _owner->hostName);
    instance.addProperty("VendorID", uint16_t{3});
    instance.addProperty("ServerHardwareArchitecture", uint16_t{10});
    instance.addProperty("LoggerType", uint16_t{2});
}

} // namespace ZMV
