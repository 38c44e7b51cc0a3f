#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_ProcessorLocation final : public Element {
public:
    ZMV_ProcessorLocation(Publisher const& by, std::shared_ptr<Processor const> const& processor);

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
    std::string const _name;
    std::string const _position;
};

} // namespace ZMV
