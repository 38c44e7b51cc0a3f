#include "ZMV_QKInstallationService.h"

namespace ZMV {

namespace {

char const* const name = "JQ Flash Parcel Installer";

} // namespace

void ZMV_QKInstallationService::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("SystemCreationClassName", computerSystemClass);
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("SystemName", path.getHost().str());
    path.addKey("Name", name);
}

void ZMV_QKInstallationService::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Description", "Caption"}, name);
    addFixedEnabledState(instance);
    addAllStatusProperties(instance, {operationalStatus::ok, "Service is operating properly"});
}

} // namespace ZMV
