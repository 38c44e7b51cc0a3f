#pragma once

#include "elements.h"

namespace ZMV {

// Base class for the two firmware images of a drive carrier, which is the tray that holds a drive. The published
// status of the images is always OK, even if the carrier is not authentic.
class DriveCarrierFirmware : public IdentifiedElement {
public:
    DriveCarrierFirmware(Publisher const& publisher, char const* className, char const* name,
                         SasPhyDrvRecord const& drive, uint8_t SasPhyDrvRecord::*revision)
        : IdentifiedElement(publisher, className, std::string("VRT:") + className + "-" + drive.name),
          _name(name),
          _drive(drive),
          _revision(revision)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const final;

    std::string const _name;
    SasPhyDrvRecord const& _drive;
    uint8_t SasPhyDrvRecord::*const _revision;
};

} // namespace ZMV
