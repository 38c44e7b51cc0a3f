#pragma once

#include "Element.h"
#include "Volume.h"

namespace ZMV {

// Stays when its volume is deleted, and numbers the volume and its drives as they were at the start.
class JQVC_VZStorageVolume final : public DeviceElement {
public:
    JQVC_VZStorageVolume(Publisher const& by, Controller const& controller, int number, RilexLogicalDisk const& record);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Volume const _volume;
    std::string const _name;
    std::string const _drives; // " : Disk 1,2,6"
};

} // namespace ZMV
