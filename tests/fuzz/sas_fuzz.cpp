// Parses random bytes as the responses of devices that are connected to a SAS adapter. The first byte contains the size
// of an enclosure's configuration page, in units of 16 bytes. The bytes after this page are used as the status page.
#include "scsi.h"

#include <algorithm>

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    if (size == 0)
        return 0;
    scsi::Response const response(data + 1, size - 1);
    scsi::parseInquiry(response);
    scsi::parseManufacturer(response);
    scsi::parseSerialNumber(response);
    scsi::parseCapacity10(response);
    scsi::parseCapacity16(response);
    scsi::parseRotationRate(response);
    scsi::isFailurePredicted(response);
    auto const page = std::min<size_t>(data[0] * 16, response.size());
    scsi::parseEnclosure(response.first(page), response.subspan(page));
    return 0;
}
