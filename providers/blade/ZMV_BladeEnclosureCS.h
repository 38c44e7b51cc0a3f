#pragma once

#include "Element.h"
#include "Enclosure.h"

#include <memory>

namespace ZMV {

// The enclosure as a computer system, which the server is a part of.
class ZMV_BladeEnclosureCS final : public NamedElement {
public:
    ZMV_BladeEnclosureCS(Publisher const& publisher, std::shared_ptr<Enclosure const> const& enclosure)
        : NamedElement(publisher, "ZMV_BladeEnclosureCS", orUnknown(enclosure->dnsName)), _enclosure(enclosure)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
