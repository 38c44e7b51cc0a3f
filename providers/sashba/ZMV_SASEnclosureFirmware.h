/*
 * Represents the firmware of an enclosure under the enclosure's serial number. The record is held
 * by reference and must outlive the instance.
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASEnclosureFirmware final : public IdentifiedElement {
public:
    ZMV_SASEnclosureFirmware(Publisher const& by, SasBoxRecord const& box)
        : IdentifiedElement(by, "ZMV_SASEnclosureFirmware", box.serialNumber), _box(box)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
