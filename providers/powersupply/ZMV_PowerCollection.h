#pragma once

#include "BayCollection.h"

namespace ZMV {

class ZMV_PowerCollection final : public BayCollection {
public:
    ZMV_PowerCollection(Logger const& logger, std::string const& nameSpace);

private:
    bool counts(CmpiManagedInstance& member) override;
};

} // namespace ZMV
