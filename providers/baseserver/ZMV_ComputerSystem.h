#pragma once

#include "BackgroundTask.h"
#include "Element.h"
#include "ServerFacts.h"

namespace ZMV {

// The server itself, to which all other providers' objects belong.
class ZMV_ComputerSystem final : public Element {
public:
    ZMV_ComputerSystem(Publisher const& publisher, ServerFacts facts)
        : Element(publisher, computerSystemClass),
          _facts(std::move(facts)),
          _computerSystemMRA(computerSystemMRAFactory(_logger))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addIdentity(CmpiCpp::CmpiInstance& instance) const;
    std::optional<uint16_t> locationIndicator() const;

    ServerFacts const _facts;
    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    mutable BackgroundTask<uint16_t> _lightReader;
};

} // namespace ZMV
