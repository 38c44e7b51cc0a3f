#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The counters of a port, for example of transmitted bytes and of errors.
class ZMV_FCHBAFCPortStatistics final : public IdentifiedElement {
public:
    ZMV_FCHBAFCPortStatistics(Publisher const& publisher, std::shared_ptr<FcPort const> const& port)
        : IdentifiedElement(publisher, "ZMV_FCHBAFCPortStatistics", port->getId()), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcPort const> const _port;
};

} // namespace ZMV
