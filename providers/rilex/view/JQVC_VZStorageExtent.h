/*
 * Declares the view element for one drive; its key comes from the drive's device id, and shared
 * ownership keeps the drive alive as long as the element.
 */
#pragma once

#include "Drive.h"
#include "Element.h"

namespace ZMV {

class JQVC_VZStorageExtent final : public DeviceElement {
public:
    JQVC_VZStorageExtent(Publisher const& publisher, std::shared_ptr<Drive const> const& drive)
        : DeviceElement(publisher, "JQVC_VZStorageExtent", "JQVC_VZStorageExtent-" + drive->makeDeviceId()),
          _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
