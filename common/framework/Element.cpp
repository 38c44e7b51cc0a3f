#include "Element.h"

using namespace CmpiCpp;

namespace ZMV {

CmpiObjectPath Element::getPath()
{
    auto path = _self.path();
    addKeys(path);
    return path;
}

CmpiInstance Element::getInstance()
{
    auto const path = getPath();
    auto instance = makeCmpiInstance(ZMVUtil::broker(), path);
    if (auto const leading = leadingKeys(); leading != std::vector{allKeys}) {
        for (auto const* name : leading)
            instance.addProperty(name, path.getKey(name));
    } else {
        for (unsigned int i = 0; i < path.getKeyCount(); ++i) {
            auto const [name, value] = path.getKeyAt(i);
            instance.addProperty(name, value);
        }
    }
    addProperties(instance);
    return instance;
}

bool Element::manageDynamic(Pass const&)
{
    return visible();
}

void PhysicalElement::addKeys(CmpiObjectPath& path)
{
    path.addKey("CreationClassName", className());
    path.addKey("Tag", tag());
}

void DeviceElement::addKeys(CmpiObjectPath& path)
{
    path.addKey("CreationClassName", className());
    path.addKey("SystemCreationClassName", computerSystemClass);
    path.addKey("SystemName", path.getHost().str());
    path.addKey("DeviceID", deviceId());
}

} // namespace ZMV
