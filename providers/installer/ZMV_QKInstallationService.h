#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_QKInstallationService final : public Element {
public:
    explicit ZMV_QKInstallationService(Publisher const& publisher) : Element(publisher, "ZMV_QKInstallationService") {}

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
