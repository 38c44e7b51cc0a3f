// Any bytes as the firmware's table. Start it from the files of a server, the entry point and the table in one:
//     cat $ROOT/sys/firmware/dmi/tables/{smbios_entry_point,DMI} > corpus/server && smbios_fuzz corpus
#include "SmBiosTable.h"

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    smbios::Bytes const input(data, size);
    auto const entryPoint = input.first(std::min<size_t>(size, 31));
    auto const table = input.subspan(entryPoint.size());
    try {
        smbios::readEntryPoint(entryPoint);
    } catch (smbios::TableError const&) {
        // Hardly any change keeps the checksum; the table is read nevertheless.
    }
    try {
        for (auto const& structure : smbios::splitTable(table, {table.size(), 0}))
            smbios::decode(structure);
    } catch (smbios::TableError const&) {
    }
    return 0;
}
