#pragma once

#include "elements.h"

namespace ZMV {

// A port of a controller: its end of the connections to drives.
class ZMV_VZISASPort final : public ArrayDevice {
public:
    ZMV_VZISASPort(Publisher const& publisher, Controller const& controller, std::string const& port)
        : ArrayDevice(publisher, "ZMV_VZISASPort", controller, controller.portId(port)), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        addSameValue(instance, {"ElementName", "Caption"}, "Port:" + _port);
        addSASPort(instance, "Controller port is operating properly");
    }

    std::string const _port;
};

} // namespace ZMV
