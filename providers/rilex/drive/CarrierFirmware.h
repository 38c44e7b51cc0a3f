#pragma once

#include "DriveFirmware.h"

namespace ZMV {

// Base class for the two kinds of firmware of a drive carrier, which is the tray that holds a drive. Carrier firmware
// has a single number as its version.
class CarrierFirmware : public DriveFirmware {
public:
    using RevisionGetter = int (RilexPhysicalDisk::*)() const; // the getter returns -1 if the revision is unknown

    CarrierFirmware(Publisher const& publisher, char const* className, char const* title,
                    std::shared_ptr<Drive const> drive, RevisionGetter getRevision)
        : DriveFirmware(publisher, className, title, std::move(drive)), _getRevision(getRevision)
    {
    }

private:
    void addVersionProperties(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const final;

    RevisionGetter const _getRevision;
};

} // namespace ZMV
