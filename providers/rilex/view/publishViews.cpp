#include "JQVC_VZBattery.h"
#include "JQVC_VZController.h"
#include "JQVC_VZControllerFirmware.h"
#include "ZMVRilexProvider.h"

namespace ZMV {

// Those of drives and volumes come and go with them; these stay.
void ZMVRilexProvider::publishViews(Controller const& controller)
{
    publishIn<JQVC_VZController>(viewNameSpace, controller);
    publishIn<JQVC_VZControllerFirmware>(viewNameSpace, controller);
    if (getValue(controller.data(), &RilexControllerData::getCacheHasBattery) == cacheHasBatteryEnum::yes)
        publishIn<JQVC_VZBattery>(viewNameSpace, controller);
}

} // namespace ZMV
