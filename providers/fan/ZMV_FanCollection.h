/*
 * Supplies the texts for the collection of all fans: a caption, a description and one sentence for
 * each of four states. ZMVFanProvider publishes it once, after the fans, and has its status
 * updated in every background pass.
 */
#pragma once

#include "PluggedCollection.h"

namespace ZMV {

class ZMV_FanCollection final : public PluggedCollection {
public:
    explicit ZMV_FanCollection(Publisher const& publisher)
        : PluggedCollection(publisher, "ZMV_FanCollection",
                            {.caption = "Cooling Collection",
                             .description = "This is a collection of all devices including fans that provide cooling. ",
                             .ok = "Fans are operating properly",
                             .unknown = "Unknown status for fans",
                             .degraded = "Fans are degraded",
                             .failed = "Fans have failed"})
    {
    }
};

} // namespace ZMV
