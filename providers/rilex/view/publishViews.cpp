#include "JQVC_VZBattery.h"
#include "JQVC_VZController.h"
#include "JQVC_VZControllerFirmware.h"
#include "JQVC_VZStorageVolume.h"
#include "ZMVRilexProvider.h"

namespace ZMV {

// Those of drives come and go with them; the others stay.
void ZMVRilexProvider::publishViews(Controller const& controller)
{
    publishIn<JQVC_VZController>(viewNameSpace, controller);
    publishIn<JQVC_VZControllerFirmware>(viewNameSpace, controller);
    if (valueOf(controller.data(), &RilexControllerData::getCacheHasBattery) == cacheHasBatteryEnum::yes)
        publishIn<JQVC_VZBattery>(viewNameSpace, controller);
}

void ZMVRilexProvider::publishVolumeViews(Controller const& controller)
{
    for (int number = 0; auto const& volume : lastOf(controller.state->volumes))
        publishIn<JQVC_VZStorageVolume>(viewNameSpace, controller, ++number, volume);
}

} // namespace ZMV
