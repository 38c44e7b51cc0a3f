#pragma once

#include "Element.h"
#include "Enclosure.h"

#include <memory>

namespace ZMV {

// Publishes the enclosure as a computer system that contains the server.
class ZMV_BladeEnclosureCS final : public NamedElement {
public:
    ZMV_BladeEnclosureCS(Publisher const& publisher, std::shared_ptr<Enclosure const> const& enclosure)
        : NamedElement(publisher, "ZMV_BladeEnclosureCS", getTextOrUnknown(enclosure->dnsName)), _enclosure(enclosure)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
