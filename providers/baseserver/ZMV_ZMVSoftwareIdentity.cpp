#include "ZMV_ZMVSoftwareIdentity.h"

namespace ZMV {

static constexpr char const* description =
    "JQ Vantor Management WBEM Providers is based on a set of industry standard technologies for accessing management "
    "information in an enterprise environment.  Provides an operating system interface through which instrumented "
    "components provide information and notifications.  \n\n"
    "The JQ Vantor Management WBEM Providers extend CIM to make Marvane and Ostrel specific management data and events "
    "available to system administrators, enabling administrative tasks to be automated.";

void ZMV_ZMVSoftwareIdentity::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Name", "ElementName"}, "jq-zmv");
    instance.addProperty("Caption", "JQ Vantor Management WBEM Providers");
    instance.addProperty("Description", description);
    addVersion(instance, suiteVersion, {"MajorVersion", "MinorVersion", "RevisionNumber"});
    instance.addProperty("IsEntity", true);
    instance.addProperty("Manufacturer", "Jorvaq Company");
    instance.addProperty("Classifications", makeUint16Array({5})); // instrumentation
    addAllStatusProperties(instance, {operationalStatus::ok, "ZMV is installed properly"});
    instance.addProperty("TargetOSTypes", makeUint16Array({_targetOSType}));
    addSoftwareIdentity(instance, "jq-zmv", "System Management");
}

} // namespace ZMV
