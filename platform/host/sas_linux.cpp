// The layouts of the requests that only the driver of the SAS controllers answers are its maker's. Until they are
// written here for one, a real host lists no controllers.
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
    return ENODEV;
}

int readSasRaidSet(unsigned, uint32_t, SasRaidSet&)
{
    return ENODEV;
}

int readSasDevices(unsigned, std::vector<SasDevice>&)
{
    return ENODEV;
}

int sendScsi(unsigned, SasAddress, std::span<uint8_t const>, std::span<uint8_t>)
{
    return ENODEV;
}

int sendSmp(unsigned, SasAddress, std::span<uint8_t const>, std::span<uint8_t>)
{
    return ENODEV;
}

} // namespace host
