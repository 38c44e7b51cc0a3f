#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_PowerControllerFirmware final : public Element {
public:
    ZMV_PowerControllerFirmware(Logger const& logger, std::string const& nameSpace, std::string const& version)
        : Element(logger, nameSpace, "ZMV_PowerControllerFirmware"), _version(version)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    std::string const _version;
};

} // namespace ZMV
