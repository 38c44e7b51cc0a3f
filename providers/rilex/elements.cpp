#include "elements.h"

using namespace CmpiCpp;

namespace ZMV {

void addState(CmpiInstance& instance, ElementStatus const& status)
{
    addState(instance, ZMVUtil::opstatusToHealthState(status.status), {status});
}

void addState(CmpiInstance& instance, uint16_t healthState, std::vector<ElementStatus> const& statuses)
{
    instance.addProperty("HealthState", healthState);
    addOperationalStatus(instance, statuses);
}

void addFirmware(CmpiInstance& instance, std::string const& title, std::string const& manufacturer)
{
    constexpr uint16_t firmware = 10;
    addEach(instance, {"Caption", "Name", "Description"}, title);
    instance.addProperty("IsEntity", true);
    if (!manufacturer.empty())
        instance.addProperty("Manufacturer", manufacturer);
    instance.addProperty("Classifications", numberArray({firmware}));
    instance.addProperty("ClassificationDescriptions", textArray({title}));
}

void addFirmwareTarget(CmpiInstance& instance, std::string const& model, std::string const& category)
{
    instance.addProperty("TargetTypes", textArray({model}));
    if (!model.empty())
        addSoftwareFamily(instance, model, category);
}

void addSCSIEndpoint(CmpiInstance& instance, SCSIRole role)
{
    constexpr uint16_t other = 1;
    instance.addProperty("ProtocolIFType", other);
    instance.addProperty("OtherTypeDescription", "SCSI");
    instance.addProperty("Role", static_cast<uint16_t>(role));
    addState(instance, {operationalStatus::ok, "Endpoint is operating properly"});
    addFixedState(instance);
}

void addSASPort(CmpiInstance& instance, char const* statusText)
{
    constexpr uint16_t sas = 94, notRestricted = 4;
    instance.addProperty("PortType", sas);
    addState(instance, {operationalStatus::ok, statusText});
    addFixedState(instance);
    instance.addProperty("UsageRestriction", notRestricted);
}

} // namespace ZMV
