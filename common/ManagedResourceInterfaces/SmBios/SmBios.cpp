/*
 * Loads the SMBIOS entry point and table from sysfs and turns the table's structures into the
 * records that the getters search. Failures arrive as TableError, whose result becomes the return
 * value of scan().
 */
#include "SmBios.h"

#include "SmBiosTable.h"
#include "host.h"

#include <atomic>
#include <fstream>
#include <sstream>

namespace {

std::vector<uint8_t> readFile(std::string const& name)
{
    std::ifstream file(host::resolvePath(name), std::ios::binary);
    std::ostringstream content;
    // Inserting a buffer that yields no characters sets the fail bit, so an empty file is reported
    // like a missing one.
    if (!(content << file.rdbuf()))
        throw smbios::TableError(1, name + " can't be read");
    auto const text = std::move(content).str();
    return {text.begin(), text.end()};
}

} // namespace

SmBios::SmBios(Logger const& logger) : _logger(logger)
{
    _logger.appendLogSource(":");
    _logger.appendLogSource("SmBiosMRI");
}

int SmBios::scan()
{
    // Shared by all SmBios objects, so a success in one of them lets the next failure be logged
    // again.
    static std::atomic<int> lastResult = 0;
    _records.clear();
    try {
        auto const entryPoint = readFile("/sys/firmware/dmi/tables/smbios_entry_point");
        auto const table = readFile("/sys/firmware/dmi/tables/DMI");
        for (auto const& structure : smbios::splitTable(table, smbios::readEntryPoint(entryPoint))) {
            if (auto record = smbios::decodeStructure(structure))
                _records.push_back(std::move(record));
        }
        return lastResult = 0;
    } catch (smbios::TableError const& error) {
        if (lastResult.exchange(error.result) != error.result) // log a lasting error only once
            _logger.error("scan(): %s", error.what());
        return error.result;
    }
}
