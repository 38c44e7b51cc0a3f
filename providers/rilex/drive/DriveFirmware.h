#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// Base class for the firmware of a drive and of its carrier. The keys contain the serial number of the drive.
class DriveFirmware : public IdentifiedElement {
public:
    DriveFirmware(Publisher const& publisher, std::string const& className, char const* title,
                  std::shared_ptr<Drive const> drive);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const final;
    virtual void addVersionProperties(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const = 0;

    std::string const _title;
    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
