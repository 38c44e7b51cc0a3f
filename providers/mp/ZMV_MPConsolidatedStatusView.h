#pragma once

#include "Element.h"

namespace ZMV {

struct MPNews;
class ZMV_MPCollection;

// The collection's status beside that of each of its members. Raises an alert when it changes.
class ZMV_MPConsolidatedStatusView final : public IdentifiedElement {
public:
    ZMV_MPConsolidatedStatusView(Publisher const& publisher, ZMV_MPCollection const& collection, MPNews& news)
        : IdentifiedElement(publisher, "ZMV_MPConsolidatedStatusView", "VRT:ZMV_MPConsolidatedStatusView:1"),
          _collection(collection),
          _news(news)
    {
    }

    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ZMV_MPCollection const& _collection;
    MPNews& _news;
};

} // namespace ZMV
