/*
 * Declares the view element for one volume; its key is makeIdentifier() without blanks, so a
 * volume without a serial number gets, for example, "JQVC_VZStorageVolume-1-0".
 */
#pragma once

#include "Element.h"
#include "Volume.h"

namespace ZMV {

class JQVC_VZStorageVolume final : public DeviceElement {
public:
    JQVC_VZStorageVolume(Publisher const& publisher, std::shared_ptr<Volume const> const& volume)
        : DeviceElement(publisher, "JQVC_VZStorageVolume",
                        "JQVC_VZStorageVolume-" + removeBlanks(volume->makeIdentifier())),
          _volume(volume)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Volume const> const _volume;
};

} // namespace ZMV
