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

struct Flags {
    char const* variable;
    size_t count;
};
constexpr Flags powerSupplies{"XRHVM2", 16};
constexpr Flags managementProcessor{"XRHVM3", 8};
constexpr Flags ethernetPorts{"XRHVM4", 256};

SharedHandle<BmcHandle> bmc([] {
    auto handle = openBmc();
    if (handle && handle->manufacturerId != settings::ipmiManufacturer)
        handle.reset();
    return handle;
});

// The bytes of a variable; none when it does not exist.
struct Answer {
    int result;
    std::vector<uint8_t> bytes = {};
};

Answer readNow(char const* variable)
{
    SharedHandle<BmcHandle>::User const user(bmc);
    auto const handle = bmc.open();
    if (!handle)
        return {noBmc};
    unsigned short size = 255;
    std::vector<uint8_t> bytes(size);
    auto const code = callBmc(BMC_EV_get, handle.get(), variable, bytes.data(), &size);
    if (code != 0)
        return {code == BMC_NO_SUCH_VARIABLE ? done : notReadable};
    bytes.resize(size);
    return {done, bytes};
}

Answer read(char const* variable)
{
    static std::mutex mutex;
    static std::map<std::string_view, BackgroundTask<Answer>> readers; // by variable
    std::lock_guard const lock(mutex);
    auto& reader = readers[variable];
    if (auto const late = reader.takeResult(); late && late->result == done) // a failure that comes late is over
        return *late;
    return reader.getResult(std::chrono::seconds(1), [variable](auto const&) { return readNow(variable); })
        .value_or(Answer{notReadable});
}

int get(Flags const& which, std::vector<bool>* flags)
{
    flags->clear();
    auto [result, bytes] = read(which.variable);
    bytes.resize(which.count / 8, 0xFF);
    for (size_t i = 0; result == done && i < which.count; ++i)
        flags->push_back(bytes[i / 8] >> i % 8 & 1);
    return result;
}

int set(Flags const& which, std::vector<bool> const& flags)
{
    if (flags.size() != which.count)
        return notWritten;
    std::vector<uint8_t> bytes(which.count / 8);
    for (size_t i = 0; i < flags.size(); ++i)
        bytes[i / 8] |= static_cast<uint8_t>(flags[i] << i % 8);
    SharedHandle<BmcHandle>::User const user(bmc);
    auto const handle = bmc.open();
    if (!handle)
        return noBmc;
    auto const size = static_cast<unsigned short>(bytes.size());
    return BMC_EV_set(handle.get(), which.variable, bytes.data(), size) == 0 ? done : notWritten;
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
    return get(powerSupplies, flags);
}

int ZMVEVFilters::setPSEVFilter(std::vector<bool> const& flags)
{
    return set(powerSupplies, flags);
}

int ZMVEVFilters::getMPEVFilter(std::vector<bool>* flags)
{
    return get(managementProcessor, flags);
}

int ZMVEVFilters::setMPEVFilter(std::vector<bool> const& flags)
{
    return set(managementProcessor, flags);
}

int ZMVEVFilters::getEthEVFilter(std::vector<bool>* flags)
{
    return get(ethernetPorts, flags);
}

int ZMVEVFilters::setEthEVFilter(std::vector<bool> const& flags)
{
    return set(ethernetPorts, flags);
}

int ZMVEVFilters::get_iVMT_EV(unsigned char* buffer)
{
    std::fill_n(buffer, 4, 0xFF);
    auto const [result, bytes] = read("XRHIVMT");
    std::ranges::copy(bytes, buffer);
    return result;
}

} // namespace ZMV
