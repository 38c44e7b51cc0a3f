#include "elements.h"

using namespace CmpiCpp;

namespace ZMV {

void addFirmwareProperties(CmpiInstance& instance, std::string const& title, std::string const& manufacturer)
{
    addSameValue(instance, {"Caption", "Name", "Description"}, title);
    instance.addProperty("IsEntity", true);
    addUnlessEmpty(instance, "Manufacturer", manufacturer);
    addSoftwareKind(instance, SoftwareKind::firmware, title);
}

void addFirmwareTargetModel(CmpiInstance& instance, std::string const& model, std::string const& category)
{
    instance.addProperty("TargetTypes", makeStringArray({model}));
    if (!model.empty())
        addSoftwareIdentity(instance, model, category);
}

void addSCSIEndpointProperties(CmpiInstance& instance, SCSIRole role)
{
    constexpr uint16_t other = 1;
    instance.addProperty("ProtocolIFType", other);
    instance.addProperty("OtherTypeDescription", "SCSI");
    instance.addProperty("Role", static_cast<uint16_t>(role));
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "Endpoint is operating properly"});
    addFixedEnabledState(instance);
}

void addSASPortProperties(CmpiInstance& instance, char const* statusText)
{
    constexpr uint16_t sas = 94, notRestricted = 4;
    instance.addProperty("PortType", sas);
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, statusText});
    addFixedEnabledState(instance);
    instance.addProperty("UsageRestriction", notRestricted);
}

} // namespace ZMV
