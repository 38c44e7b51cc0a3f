#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"

#include <memory>
#include <optional>

namespace ZMV {

// The server itself, to which all other providers' objects belong.
class ZMV_ComputerSystem final : public Element {
public:
    ZMV_ComputerSystem(Logger const& logger, std::string const& nameSpace, ComputerSystemMRADataObject const& data,
                       std::unique_ptr<ComputerSystemMRA> computerSystemMRA)
        : Element(logger, nameSpace, computerSystemClass), _data(data), _computerSystemMRA(std::move(computerSystemMRA))
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    void addIdentity(CmpiCpp::CmpiInstance& instance) const;
    std::optional<uint16_t> locationIndicator();

    ComputerSystemMRADataObject _data;
    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
};

} // namespace ZMV
