/*
 * Stores device flags in variables of the BMC, packed eight to a byte, and reads them back. The
 * getters and setters choose a variable and pass it to readFlags or writeFlags, which convert
 * between bits and a list. All access to the BMC runs in background tasks, so that a BMC that
 * hangs can't block the caller beyond a time limit. The tasks share one handle, which init and
 * close keep open between calls.
 */
#include "ZMVEVFilters.h"

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "ZMVSettings.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>

namespace ZMV {

namespace {

enum { done = 0, noBmc = 2, notReadable = 3, notWritten = 4 };

// A variable that is stored in the BMC and contains one bit for each flag.
struct FlagVariable {
    char const* name;
    // Must be a multiple of 8, because writeFlags divides it by 8 to get the number of bytes.
    size_t flagCount;
};
constexpr FlagVariable powerSupplies{"XRHVM2", 16};
constexpr FlagVariable managementProcessor{"XRHVM3", 8};
constexpr FlagVariable ethernetPorts{"XRHVM4", 256};

SharedHandle<BmcHandle> bmc([] {
    auto handle = openBmc();
    // A BMC of another manufacturer is dropped here, so callers get an empty handle and report
    // noBmc.
    if (handle && handle->manufacturerId != settings::ipmiManufacturer)
        handle.reset();
    return handle;
});

// Reads a variable in the background, and waits for the result for one second at most. `value` must contain the default
// value of the variable (see readBmcVariable). It doesn't change on failure.
int readVariable(BackgroundTask<BmcVariable>& reader, char const* name, BmcVariable& value)
{
    // The thread may run longer than this function, so both share the ownership of `failure`.
    auto const failure = std::make_shared<std::atomic<int>>(notReadable);
    // Copies the default value, because the thread may still run when the caller's `value` is
    // gone. `name` is copied only as a pointer, so it must refer to a string that outlives the
    // thread, such as a literal.
    auto const newValue = reader.getResult(std::chrono::seconds(1), [=, defaultValue = value](auto const&) {
        SharedHandle<BmcHandle>::User const user(bmc);
        auto const handle = bmc.open();
        if (!handle)
            *failure = noBmc;
        return handle ? readBmcVariable(*handle.get(), name, defaultValue) : std::nullopt;
    });
    value = newValue.value_or(value);
    // After a timeout, `failure` is still notReadable unless the thread has already found that
    // there is no BMC.
    return newValue ? done : failure->load();
}

int readFlags(BackgroundTask<BmcVariable>& reader, FlagVariable const& variable, std::vector<bool>* flags)
{
    BmcVariable bytes;
    bytes.fill(0xFF);
    int const code = readVariable(reader, variable.name, bytes);
    flags->clear();
    // Flag 10, for example, is bit 2 of byte 1. After a failure the loop doesn't run, and the list
    // stays empty.
    for (size_t i = 0; code == done && i < variable.flagCount; ++i)
        flags->push_back(bytes[i / 8] >> i % 8 & 1);
    return code;
}

int writeFlags(FlagVariable const& variable, std::vector<bool> const& flags)
{
    // Without this check, a 17th power supply flag would be written behind the 2 bytes allocated
    // below.
    if (flags.size() != variable.flagCount)
        return notWritten;
    std::vector<uint8_t> bytes(variable.flagCount / 8);
    for (size_t i = 0; i < flags.size(); ++i)
        bytes[i / 8] |= static_cast<uint8_t>(flags[i] << i % 8);
    auto const write = [name = variable.name, bytes](auto const&) -> int {
        SharedHandle<BmcHandle>::User const user(bmc);
        auto const handle = bmc.open();
        if (!handle)
            return noBmc;
        auto const size = static_cast<unsigned short>(bytes.size());
        return BMC_EV_set(handle.get(), name, bytes.data(), size) == 0 ? done : notWritten;
    };
    static auto& writer = makeStaticTask<int>();
    return writer.getFreshResult(std::chrono::seconds(10), write).value_or(notWritten);
}

} // namespace

int ZMVEVFilters::init()
{
    // The user is added even if open fails, which is why a failed init needs a close too.
    bmc.addUser();
    return bmc.open() ? 0 : 1;
}

int ZMVEVFilters::close()
{
    bmc.removeUser();
    return 0;
}

int ZMVEVFilters::getPSEVFilter(std::vector<bool>* flags)
{
    static auto& reader = makeStaticTask<BmcVariable>();
    return readFlags(reader, powerSupplies, flags);
}

int ZMVEVFilters::setPSEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(powerSupplies, flags);
}

int ZMVEVFilters::getMPEVFilter(std::vector<bool>* flags)
{
    static auto& reader = makeStaticTask<BmcVariable>();
    return readFlags(reader, managementProcessor, flags);
}

int ZMVEVFilters::setMPEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(managementProcessor, flags);
}

int ZMVEVFilters::getEthEVFilter(std::vector<bool>* flags)
{
    static auto& reader = makeStaticTask<BmcVariable>();
    return readFlags(reader, ethernetPorts, flags);
}

int ZMVEVFilters::setEthEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(ethernetPorts, flags);
}

int ZMVEVFilters::get_iVMT_EV(unsigned char* buffer)
{
    static auto& reader = makeStaticTask<BmcVariable>();
    BmcVariable bytes = {0xFF, 0xFF, 0xFF, 0xFF};
    int const code = readVariable(reader, "XRHIVMT", bytes);
    // Also runs after a failure, when `bytes` still contains the defaults.
    std::ranges::copy(bytes, buffer);
    return code;
}

} // namespace ZMV
