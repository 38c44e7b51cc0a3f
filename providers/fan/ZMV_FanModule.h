#pragma once

#include "FanBay.h"

namespace ZMV {

class ZMV_FanModule final : public BayModule {
public:
    ZMV_FanModule(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan)
        : BayModule(logger, nameSpace, "ZMV_FanModule", bayOf(fan))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override;
};

} // namespace ZMV
