#pragma once

#include "Element.h"
#include "Enclosure.h"

#include <memory>

namespace ZMV {

// The enclosure as a computer system, which the server is a part of.
class ZMV_BladeEnclosureCS final : public Element {
public:
    ZMV_BladeEnclosureCS(Publisher const& by, std::shared_ptr<Enclosure const> const& enclosure)
        : Element(by, "ZMV_BladeEnclosureCS"), _enclosure(enclosure)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Enclosure const> const _enclosure;
};

} // namespace ZMV
