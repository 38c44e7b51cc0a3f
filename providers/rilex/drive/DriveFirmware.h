#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// Firmware that came with a drive, known by the drive's serial number.
class DriveFirmware : public IdentifiedElement {
public:
    DriveFirmware(Publisher const& publisher, std::string const& className, char const* title,
                  std::shared_ptr<Drive const> drive);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const final;
    virtual void addVersionOf(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const = 0;

    std::string const _title;
    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
