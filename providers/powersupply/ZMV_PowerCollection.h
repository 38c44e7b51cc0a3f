/*
 * Declares the power collection, which customizes PluggedCollection with texts and a filter for
 * its members.
 */
#pragma once

#include "PluggedCollection.h"

namespace ZMV {

class ZMV_PowerCollection final : public PluggedCollection {
public:
    explicit ZMV_PowerCollection(Publisher const& publisher);

private:
    bool affectsStatus(CmpiManagedInstance const& member) const override;
};

} // namespace ZMV
