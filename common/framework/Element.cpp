#include "Element.h"

using namespace CmpiCpp;

namespace ZMV {

void IdentifiedElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("InstanceID", _instanceId);
}

void NamedElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("Name", _name);
}

void LocationElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("Name", _name);
    path.addKey("PhysicalPosition", getPhysicalPosition());
}

void PhysicalElement::addKeys(CmpiObjectPath& path) const
{
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("Tag", _tag);
}

void SystemPart::addKeys(CmpiObjectPath& path) const
{
    auto const [systemClass, systemName] = getSystemName();
    path.addKey("CreationClassName", getClassName().str());
    path.addKey("SystemCreationClassName", systemClass);
    path.addKey("SystemName", systemName);
    path.addKey(_idKey, _id);
}

SystemName SystemPart::getSystemName() const
{
    return {computerSystemClass, ZMVUtil::getHostName()};
}

} // namespace ZMV
