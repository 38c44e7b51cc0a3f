#include "ZMV_QKInstallationServiceCapabilities.h"

namespace ZMV {

// The numbers in the arrays are defined by the class CIM_SoftwareInstallationServiceCapabilities. Options from 32768 on
// are specific to this installer.
void ZMV_QKInstallationServiceCapabilities::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName", "Description"},
                 "Capabilities for Flash Parcel Software Installation Service");
    instance.addProperty("SupportedAsynchronousActions", makeUint16Array({5}));
    instance.addProperty("SupportedSynchronousActions", makeUint16Array({2}));
    instance.addProperty("SupportedExtendedResourceTypes", makeUint16Array({12}));
    instance.addProperty("CanAddToCollection", false);
    instance.addProperty("SupportedInstallOptions",
                         makeUint16Array({2, 3, 4, 7, 6, 32768, 32769, 32770, 32771, 32772, 32773}));
    instance.addProperty("SupportedURISchemes", makeUint16Array({5}));
}

} // namespace ZMV
