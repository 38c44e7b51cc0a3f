#include "elements.h"

using namespace CmpiCpp;

namespace ZMV {

void NamedElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("Name", _name);
}

void LocationElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("Name", _name);
    path.addKey("PhysicalPosition", _physicalPosition);
}

void ArrayEndpoint::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("SystemCreationClassName", arraySystemClass);
    path.addKey("SystemName", _systemName);
    path.addKey("Name", _name);
}

void addState(CmpiInstance& instance, ElementStatus const& status)
{
    addState(instance, ZMVUtil::opstatusToHealthState(status.status), {status});
}

void addState(CmpiInstance& instance, uint16_t healthState, std::vector<ElementStatus> const& statuses)
{
    instance.addProperty("HealthState", healthState);
    addOperationalStatus(instance, statuses);
}

} // namespace ZMV
