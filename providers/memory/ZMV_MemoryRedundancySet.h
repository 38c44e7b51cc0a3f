#pragma once

#include "Element.h"
#include "MemoryMRA.h"

namespace ZMV {

// Publishes how the memory is protected against the failure of modules, for example by mirroring.
class ZMV_MemoryRedundancySet final : public IdentifiedElement {
public:
    ZMV_MemoryRedundancySet(Publisher const& publisher, MemoryMRARedundancySetObject const& data)
        : IdentifiedElement(publisher, "ZMV_MemoryRedundancySet", "VRT:ZMV_MemoryRedundancySet:001"), _data(data)
    {
    }

    MemoryMRARedundancySetObject const& getData() const { return _data; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    MemoryMRARedundancySetObject const _data;
};

} // namespace ZMV
