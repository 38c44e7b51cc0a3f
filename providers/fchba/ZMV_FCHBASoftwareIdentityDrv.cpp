#include "ZMV_FCHBASoftwareIdentityDrv.h"

namespace ZMV {

void ZMV_FCHBASoftwareIdentityDrv::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    FcIdentity::addProperties(instance);
    auto const& record = *_adapter->record;
    instance.addProperty("Description", record.getModelDescription() + " Device Driver");
    instance.addProperty("VersionString", record.getDriverVersion());
}

} // namespace ZMV
