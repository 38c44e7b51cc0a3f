#pragma once

#include "DriveFirmware.h"

namespace ZMV {

// What runs on the carrier that a drive sits in. Its revision is one number.
class CarrierFirmware : public DriveFirmware {
public:
    using Revision = int (RilexPhysicalDisk::*)() const; // -1: not known

    CarrierFirmware(Publisher const& publisher, char const* className, char const* title,
                    std::shared_ptr<Drive const> drive, Revision revision)
        : DriveFirmware(publisher, className, title, std::move(drive)), _revision(revision)
    {
    }

private:
    void addVersionOf(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const final;

    Revision const _revision;
};

} // namespace ZMV
