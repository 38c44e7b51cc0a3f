#pragma once

#include "elements.h"

namespace ZMV {

// A SAS port of a controller, to which drives are connected.
class ZMV_VZISASPort final : public ArrayDevice {
public:
    ZMV_VZISASPort(Publisher const& publisher, Controller const& controller, std::string const& port)
        : ArrayDevice(publisher, "ZMV_VZISASPort", controller, controller.makePortId(port)), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        addSameValue(instance, {"ElementName", "Caption"}, "Port:" + _port);
        addSASPortProperties(instance, "Controller port is operating properly");
    }

    std::string const _port;
};

} // namespace ZMV
