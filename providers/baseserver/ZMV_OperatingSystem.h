#pragma once

#include "Element.h"
#include "ServerFacts.h"

namespace ZMV {

// What runs on the server.
class ZMV_OperatingSystem final : public Element {
public:
    ZMV_OperatingSystem(Publisher const& publisher, ServerFacts facts)
        : Element(publisher, "ZMV_OperatingSystem"), _facts(std::move(facts))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ServerFacts const _facts;
};

} // namespace ZMV
