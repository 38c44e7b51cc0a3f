#pragma once

#include "Element.h"
#include "SFWMRA.h"
#include "Traced.h"

namespace ZMV {

// One of the server's firmware images.
class ZMV_SystemFirmware final : public Traced<Element> {
public:
    ZMV_SystemFirmware(Logger const& logger, std::string const& nameSpace, SFWMRADataObject const& image, int number)
        : Traced(logger, nameSpace, "ZMV_SystemFirmware"), _image(image), _number(number)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    SFWMRADataObject const _image;
    int const _number;
};

} // namespace ZMV
