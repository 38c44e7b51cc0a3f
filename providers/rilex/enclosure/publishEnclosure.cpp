#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZStorageEnclosureProcessor.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishEnclosure(PublishedController& published, PublishedEnclosure& device,
                                        RilexEnclosure const& record)
{
    if (device.processor)
        return;
    auto const enclosure = std::make_shared<Enclosure>(published.controller, record);
    auto& processor = publish<ZMV_VZStorageEnclosureProcessor>(enclosure);
    publish<ZMV_VZArraySystemStorageEnclosureProcessor>(*published.arraySystem, processor);
    device.processor = &processor;
}

} // namespace ZMV
