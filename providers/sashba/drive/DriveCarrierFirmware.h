#pragma once

#include "elements.h"

namespace ZMV {

// An image of the firmware in the carrier that holds a drive. It is well whatever the carrier says of itself.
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
