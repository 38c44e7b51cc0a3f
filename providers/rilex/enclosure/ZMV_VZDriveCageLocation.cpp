#include "ZMV_VZDriveCageLocation.h"

namespace ZMV {

namespace {

// Returns null if the firmware reports an undefined value.
char const* getLocationName(CageDuplexLocationTypeEnum location)
{
    using enum CageDuplexLocationTypeEnum;
    switch (location) {
    case none: return "Non Duplex";
    case duplexTop: return "Duplex Top";
    case duplexBottom: return "Duplex Bottom";
    }
    return nullptr;
}

} // namespace

void ZMV_VZDriveCageLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t duplexLocation = 22, port = 13;
    auto const enclosure = _enclosure->getRecord();
    addSameValue(instance, {"Caption", "Description", "ElementName"}, "Drive Cage");
    if (auto const* const name = getLocationName(enclosure.getDuplexLocation()))
        instance.addProperty("ElementLocationTag", name);
    instance.addProperty("ElementLocationTagDesc", duplexLocation);

    std::vector<std::string> ports;
    for (auto const& path : enclosure.getPaths())
        ports.push_back(path.getPort());
    instance.addProperty("LocationInformation", makeStringArray(ports));
    instance.addProperty("LocationInfoDesc", makeUint16Array(std::vector<uint16_t>(ports.size(), port)));
}

} // namespace ZMV
