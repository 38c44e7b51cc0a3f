#include "JQVC_VZBattery.h"
#include "JQVC_VZController.h"
#include "JQVC_VZControllerFirmware.h"
#include "ZMVRilexProvider.h"

namespace ZMV {

// Publishes the view classes for a controller. The view classes for drives and volumes are published by publishDrive()
// and publishVolume().
void ZMVRilexProvider::publishViews(Controller const& controller)
{
    publishIn<JQVC_VZController>(viewNameSpace, controller);
    publishIn<JQVC_VZControllerFirmware>(viewNameSpace, controller);
    if (getValue(controller.getData(), &RilexControllerData::getCacheHasBattery) == cacheHasBatteryEnum::yes)
        publishIn<JQVC_VZBattery>(viewNameSpace, controller);
}

} // namespace ZMV
