#pragma once

#include "Enclosure.h"
#include "elements.h"

namespace ZMV {

// Tells the state of an enclosure's fans, power supplies and temperature.
class ZMV_VZStorageEnclosureProcessor final : public NamedElement {
public:
    ZMV_VZStorageEnclosureProcessor(Publisher const& publisher, std::shared_ptr<Enclosure const> enclosure)
        : NamedElement(publisher, "ZMV_VZStorageEnclosureProcessor", enclosure->id()), _enclosure(std::move(enclosure))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
