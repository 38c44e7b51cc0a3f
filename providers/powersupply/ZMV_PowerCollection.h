#pragma once

#include "PluggedCollection.h"

namespace ZMV {

class ZMV_PowerCollection final : public PluggedCollection {
public:
    explicit ZMV_PowerCollection(Publisher const& by);

private:
    bool counts(CmpiManagedInstance const& member) const override;
};

} // namespace ZMV
