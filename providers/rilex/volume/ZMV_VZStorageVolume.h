/*
 * Declares the element of the complete model for one volume. Its number and drives are read
 * through getRecord() at each call and aren't stored in the element.
 */
#pragma once

#include "Identifiable.h"
#include "Volume.h"
#include "elements.h"

namespace ZMV {

class ZMV_VZStorageVolume final : public ArrayDevice, public Identifiable {
public:
    // The base class is initialized before _volume, so the pointer is still valid when the
    // controller and the identifier are read from it.
    ZMV_VZStorageVolume(Publisher const& publisher, std::shared_ptr<Volume const> volume)
        : ArrayDevice(publisher, "ZMV_VZStorageVolume", volume->controller, volume->makeIdentifier()),
          _volume(std::move(volume))
    {
    }

    int getNumber() const { return _volume->getRecord().getLogicalVolumeNumber(); }
    Drives getDrives() const override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Volume const> const _volume;
};

} // namespace ZMV
