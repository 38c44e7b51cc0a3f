// Any bytes as one of the two files that hold the firmware's tables.
#include "SmBiosTable.h"

#include <functional>

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    smbios::Bytes const file(data, size);
    auto const read = [](std::function<void()> const& reader) {
        try {
            reader();
        } catch (smbios::TableError const&) {
        }
    };
    read([&] { smbios::readEntryPoint(file); });
    read([&] {
        for (auto const& structure : smbios::splitTable(file, {size, 0}))
            smbios::decodeStructure(structure);
    });
    return 0;
}
