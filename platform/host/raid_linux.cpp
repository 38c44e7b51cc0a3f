// The suite can't read the RAID controllers of real servers yet. It behaves as if there were none. To support a driver,
// replace these functions by code that sends the requests of the driver. Also implement the class RilexEventBroker. It
// must report the events that come from the libraries librilex_eventbroker and librilex_eventbroker_client, which the
// server provides.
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
    return ENODEV; // real controllers aren't supported yet
}

int readRaidDrives(pcidev_t const&, std::vector<RaidDrive>&)
{
    return ENODEV; // real controllers aren't supported yet
}

int readRaidVolumes(pcidev_t const&, std::vector<RaidVolume>&)
{
    return ENODEV; // real controllers aren't supported yet
}

int readRaidEnclosures(pcidev_t const&, std::vector<RaidEnclosure>&)
{
    return ENODEV; // real controllers aren't supported yet
}

int readRaidLicenses(pcidev_t const&, std::vector<RaidLicense>&)
{
    return ENODEV; // real controllers aren't supported yet
}

int stopRaidBlinking(pcidev_t const&)
{
    return ENODEV; // real controllers aren't supported yet
}

int startRaidBlinking(pcidev_t const&, RaidDriveSet const&, uint32_t)
{
    return ENODEV; // real controllers aren't supported yet
}

} // namespace host

class RilexEventBroker::Connection {};

RilexEventBroker::RilexEventBroker(Listener) {}

RilexEventBroker::~RilexEventBroker() = default;
