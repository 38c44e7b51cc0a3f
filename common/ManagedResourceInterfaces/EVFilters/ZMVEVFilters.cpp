#include "ZMVEVFilters.h"

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "ZMVSettings.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <map>
#include <mutex>
#include <string_view>

namespace ZMV {

namespace {

enum { done = 0, noBmc = 2, notReadable = 3, notWritten = 4 };

// A variable that is stored in the BMC and contains one bit for each flag.
struct FlagVariable {
    char const* name;
    size_t flagCount;
};
constexpr FlagVariable powerSupplies{"XRHVM2", 16};
constexpr FlagVariable managementProcessor{"XRHVM3", 8};
constexpr FlagVariable ethernetPorts{"XRHVM4", 256};

SharedHandle<BmcHandle> bmc([] {
    auto handle = openBmc();
    if (handle && handle->manufacturerId != settings::ipmiManufacturer)
        handle.reset();
    return handle;
});

struct ReadResult {
    int code;
    std::vector<uint8_t> bytes = {}; // empty if the variable doesn't exist or can't be read
};

ReadResult readVariable(char const* variable)
{
    SharedHandle<BmcHandle>::User const user(bmc);
    auto const handle = bmc.open();
    if (!handle)
        return {noBmc};
    unsigned short size = 255;
    std::vector<uint8_t> bytes(size);
    auto const error = callBmc(BMC_EV_get, handle.get(), variable, bytes.data(), &size);
    if (error != 0)
        return {error == BMC_NO_SUCH_VARIABLE ? done : notReadable};
    bytes.resize(size);
    return {done, bytes};
}

// Reads a variable in the background, and waits for the result for one second at most.
ReadResult readVariableWithTimeout(char const* variable)
{
    static std::mutex mutex;
    static std::map<std::string_view, BackgroundTask<ReadResult>*> readers; // the key is the name of the variable
    std::lock_guard const lock(mutex);
    auto*& reader = readers[variable];
    if (!reader)
        reader = &makeStaticTask<ReadResult>();
    // Use the result of an earlier call if it arrived after the timeout. If the earlier call failed, read again.
    if (auto const lateResult = reader->takeResult(); lateResult && lateResult->code == done)
        return *lateResult;
    return reader->getResult(std::chrono::seconds(1), [variable](auto const&) { return readVariable(variable); })
        .value_or(ReadResult{notReadable});
}

int readFlags(FlagVariable const& variable, std::vector<bool>* flags)
{
    flags->clear();
    auto [code, bytes] = readVariableWithTimeout(variable.name);
    bytes.resize(variable.flagCount / 8, 0xFF);
    for (size_t i = 0; code == done && i < variable.flagCount; ++i)
        flags->push_back(bytes[i / 8] >> i % 8 & 1);
    return code;
}

int writeFlags(FlagVariable const& variable, std::vector<bool> const& flags)
{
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
    return readFlags(powerSupplies, flags);
}

int ZMVEVFilters::setPSEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(powerSupplies, flags);
}

int ZMVEVFilters::getMPEVFilter(std::vector<bool>* flags)
{
    return readFlags(managementProcessor, flags);
}

int ZMVEVFilters::setMPEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(managementProcessor, flags);
}

int ZMVEVFilters::getEthEVFilter(std::vector<bool>* flags)
{
    return readFlags(ethernetPorts, flags);
}

int ZMVEVFilters::setEthEVFilter(std::vector<bool> const& flags)
{
    return writeFlags(ethernetPorts, flags);
}

int ZMVEVFilters::get_iVMT_EV(unsigned char* buffer)
{
    std::fill_n(buffer, 4, 0xFF);
    auto const [code, bytes] = readVariableWithTimeout("XRHIVMT");
    std::ranges::copy(bytes, buffer);
    return code;
}

} // namespace ZMV
