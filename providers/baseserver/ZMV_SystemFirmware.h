#pragma once

#include "Element.h"
#include "SFWMRA.h"

namespace ZMV {

// Publishes the name, the version and the release date of a firmware image of the server.
class ZMV_SystemFirmware final : public IdentifiedElement {
public:
    ZMV_SystemFirmware(Publisher const& publisher, SFWMRADataObject const& image, unsigned int number)
        : IdentifiedElement(publisher, "ZMV_SystemFirmware", makeNumberedId("ZMV_SystemFirmware", number)),
          _image(image)
    {
    }

    // Returns whether the server uses this image. Otherwise, the image is a backup.
    bool isActive() const { return getValue(_image, &SFWMRADataObject::getSFWActive).value_or(true); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SFWMRADataObject const _image;
};

} // namespace ZMV
