#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// The processor of an enclosure, which monitors its fans, power supplies and temperatures. The status includes them.
class ZMV_VZStorageEnclosureProcessor final : public NamedElement {
public:
    ZMV_VZStorageEnclosureProcessor(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : NamedElement(publisher, "ZMV_VZStorageEnclosureProcessor", enclosure->makeId()),
          _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
