// The suite can't read the SAS controllers of real servers yet. It behaves as if there were none. To support a driver,
// replace these functions by code that sends the requests of the driver. The format of these requests depends on the
// manufacturer.
#include "sas.h"

#include <cerrno>

namespace host {

int countSasControllers(unsigned& count)
{
    count = 0;
    return 0;
}

int readSasController(unsigned, SasController&)
{
    return ENODEV; // real controllers aren't supported yet
}

int readSasRaidSet(unsigned, uint32_t, SasRaidSet&)
{
    return ENODEV; // real controllers aren't supported yet
}

int readSasDevices(unsigned, std::vector<SasDevice>&)
{
    return ENODEV; // real controllers aren't supported yet
}

int sendScsi(unsigned, SasAddress, std::span<uint8_t const>, std::span<uint8_t>)
{
    return ENODEV; // real controllers aren't supported yet
}

int sendSmp(unsigned, SasAddress, std::span<uint8_t const>, std::span<uint8_t>)
{
    return ENODEV; // real controllers aren't supported yet
}

} // namespace host
