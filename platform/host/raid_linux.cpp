// No driver's requests are known here yet, so a real host has no RAID controllers. Their events will come from the
// host's libraries librilex_eventbroker and librilex_eventbroker_client, which until then aren't needed.
#include "raid.h"
#include "rilexeventbroker.h"

#include <cerrno>

namespace host {

int findRaidControllers(std::vector<RaidBoard>& boards)
{
    boards.clear();
    return 0;
}

int readRaidController(pcidev_t const&, RaidController&)
{
    return ENODEV;
}

int readRaidDrives(pcidev_t const&, std::vector<RaidDrive>&)
{
    return ENODEV;
}

int readRaidVolumes(pcidev_t const&, std::vector<RaidVolume>&)
{
    return ENODEV;
}

int readRaidEnclosures(pcidev_t const&, std::vector<RaidEnclosure>&)
{
    return ENODEV;
}

int readRaidLicenses(pcidev_t const&, std::vector<RaidLicense>&)
{
    return ENODEV;
}

int stopRaidBlinking(pcidev_t const&)
{
    return ENODEV;
}

int startRaidBlinking(pcidev_t const&, RaidDriveMap const&, uint32_t)
{
    return ENODEV;
}

} // namespace host

class RilexEventBroker::Connection {};

RilexEventBroker::RilexEventBroker(Listener) {}

RilexEventBroker::~RilexEventBroker() = default;
