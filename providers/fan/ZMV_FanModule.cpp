/*
 * Fills a fan module's instance with its label, status, description and package type.
 */
#include "ZMV_FanModule.h"

namespace ZMV {

void ZMV_FanModule::addProperties(CmpiCpp::CmpiInstance& instance)
{
    constexpr uint16_t fan = 7;
    addEach(instance, {"Name", "Caption", "ElementName"}, _bay.label());
    addStatus(instance, presentation());
    instance.addProperty("Description", _bay.description(presentation()));
    addPackage(instance, fan);
}

} // namespace ZMV
