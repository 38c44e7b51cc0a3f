// Parses random data twice: first as the SMBIOS entry point, and then as the list of SMBIOS structures. On a real
// server, the kernel provides the entry point and the structures in two separate files.
#include "SmBiosTable.h"

#include <functional>

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    smbios::Bytes const file(data, size);
    auto const callAndIgnoreErrors = [](std::function<void()> const& function) {
        try {
            function();
        } catch (smbios::TableError const&) {
        }
    };
    callAndIgnoreErrors([&] { smbios::readEntryPoint(file); });
    callAndIgnoreErrors([&] {
        for (auto const& structure : smbios::splitTable(file, {size, 0}))
            smbios::decodeStructure(structure);
    });
    return 0;
}
