#pragma once

#include "Element.h"
#include "MemoryMRA.h"

namespace ZMV {

// Publishes the complete memory of the server as a single device.
class ZMV_Memory final : public DeviceElement {
public:
    ZMV_Memory(Publisher const& publisher, MemoryMRAOsMemoryObject const& data)
        : DeviceElement(publisher, "ZMV_Memory", "VRT:ZMV_Memory:000"), _data(data)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    MemoryMRAOsMemoryObject const _data;
};

} // namespace ZMV
