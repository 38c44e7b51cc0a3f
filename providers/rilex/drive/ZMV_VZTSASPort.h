#pragma once

#include "DrivePath.h"
#include "elements.h"

namespace ZMV {

// A SAS port of a drive.
class ZMV_VZTSASPort final : public ArrayDevice {
public:
    ZMV_VZTSASPort(Publisher const& publisher, DrivePath const& path)
        : ArrayDevice(publisher, "ZMV_VZTSASPort", path.drive->controller, path.makeId()),
          _name(std::to_string(path.index))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _name;
};

} // namespace ZMV
