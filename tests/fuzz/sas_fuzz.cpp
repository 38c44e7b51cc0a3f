// Any bytes as what the devices behind a SAS adapter answer. The first byte says how many of the rest, by 16, are the
// first page of an enclosure.
#include "scsi.h"

#include <algorithm>

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    if (size == 0)
        return 0;
    scsi::Answer const answer(data + 1, size - 1);
    scsi::readInquiry(answer);
    scsi::readManufacturer(answer);
    scsi::readSerialNumber(answer);
    scsi::readCapacity10(answer);
    scsi::readCapacity16(answer);
    scsi::readRotationRate(answer);
    scsi::readFailurePrediction(answer);
    auto const page = std::min<size_t>(data[0] * 16, answer.size());
    scsi::readEnclosure(answer.first(page), answer.subspan(page));
    return 0;
}
