#include "PowerController.h"

#include "LittleEndian.h"
#include "MpChannel.h"
#include "host.h"
#include "hostTime.h"

#include <sys/stat.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

namespace {

bool isLetter(char c)
{
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

// Returns the password of the power controller, or std::nullopt if its file is missing or invalid. Only root may have
// access to the file. Otherwise, other users could read the password, or replace it by a text that this process would
// then send to the management processor.
std::optional<std::string> readPassword()
{
    auto password = host::readRootOwnedFile("/etc/cim/PowerController.access", S_IRWXG | S_IRWXO);
    if (password && password->ends_with('\n'))
        password->pop_back();
    if (!password || password->size() != 7 || !std::ranges::all_of(*password, isLetter))
        return std::nullopt;
    return password;
}

// Identifies a register by the address of its device, the number of the bus, and the number of the register.
using RegisterId = std::array<uint16_t, 3>;

// Stores the result of reading a register: a description of the error, or null if there was no error. Returns true if
// the error must be logged. An error isn't logged again if the previous attempt to read this register failed with the
// same error.
bool storeErrorAndCheckIfNew(RegisterId const& registerId, char const* error)
{
    static std::mutex mutex;
    static std::map<RegisterId, char const*> lastErrors;
    std::lock_guard const lock(mutex);
    return std::exchange(lastErrors[registerId], error) != error && error;
}

// A connection to the power controller through the management processor. The connection stays open as long as the
// object exists. If there is no valid password, no connection is opened.
class PowerController {
public:
    explicit PowerController(Logger const& logger) : _logger(logger), _password(readPassword())
    {
        if (_password)
            _mp.emplace(logger);
    }

    bool isOpen() const { return _mp && *_mp; }

    // Returns std::nullopt on failure. Call this only if isOpen() returns true.
    std::optional<uint16_t> readRegister(uint16_t address, uint8_t bus, uint8_t number, uint8_t checksum)
    {
        constexpr ZMV::MpChannel::Command readPowerRegister = {114, 57};
        ZMV::MpChannel::Record request(57);
        std::copy(_password->begin(), _password->end(), request.begin() + 12);
        request[20] = address & 0xFF;
        request[21] = address >> 8;
        request[22] = bus;
        request[23] = 2;
        request[24] = 3;
        request[25] = number;
        request[26] = checksum;

        auto const response = _mp->send(readPowerRegister, std::move(request));
        if (!response)
            return std::nullopt;
        auto const& bytes = *response;
        char const* error = nullptr;
        if (readLittleEndian<uint32_t>(bytes, 8) != 0)
            error = "Mirel transaction error";
        else if ((bytes[25] + bytes[26] + bytes[27]) & 0xFF)
            error = "Checksum Error";
        if (storeErrorAndCheckIfNew({address, bus, number}, error))
            _logger.error("%s", error);
        return error ? std::nullopt : std::optional(readLittleEndian<uint16_t>(bytes, 25));
    }

private:
    Logger const _logger;
    std::optional<std::string> const _password;
    std::optional<ZMV::MpChannel> _mp;
};

// Reads the register that contains the firmware version. Makes several attempts, because the power controller may be
// connected to any of three buses, and may be busy for a moment. Returns std::nullopt if all attempts fail.
std::optional<uint16_t> readVersionRegister(PowerController& controller)
{
    for (int attempt = 0; attempt < 3; ++attempt) {
        for (uint8_t const bus : {0, 2, 3})
            if (auto const value = controller.readRegister(0x30, bus, 0, 0))
                return value;
        host::waitForHardware(std::chrono::milliseconds(100));
    }
    return std::nullopt;
}

} // namespace

void get_pic_version(Logger const& logger, std::string& version)
{
    PowerController controller(logger);
    if (!controller.isOpen())
        return;
    if (auto const value = readVersionRegister(controller))
        version = std::to_string(*value >> 12) + "." + std::to_string(*value >> 8 & 0x0F);
}

bool rd_tumultor_reg(Logger const& logger, unsigned short address, unsigned char bus, unsigned char reg,
                     unsigned short& value)
{
    PowerController controller(logger);
    if (!controller.isOpen())
        return false;
    auto const checksum = static_cast<uint8_t>(-(address + reg));
    auto const newValue = controller.readRegister(address, bus, reg, checksum);
    value = newValue.value_or(value);
    return newValue.has_value();
}
