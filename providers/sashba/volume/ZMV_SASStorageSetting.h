/*
 * Declares the setting of one volume, identified by the controller's name and the volume's device
 * ID.
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASStorageSetting final : public IdentifiedElement {
public:
    ZMV_SASStorageSetting(Publisher const& publisher, SasHbaRecord const& hba, SasLogDrvRecord const& volume)
        : IdentifiedElement(publisher, "ZMV_SASStorageSetting",
                            "HBA:" + hba.name + "-" + getStorageVolumeDeviceID(volume)),
          _volume(volume)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    // Only a reference, so the record must outlive this object.
    SasLogDrvRecord const& _volume;
};

} // namespace ZMV
