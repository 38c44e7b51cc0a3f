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

// Whoever could write the file could also choose what is sent, whoever could read it could send it himself.
std::optional<std::string> readAccessWord()
{
    auto word = host::readRootOwnedFile("/etc/cim/PowerController.access", S_IRWXG | S_IRWXO);
    if (word && word->ends_with('\n'))
        word->pop_back();
    if (!word || word->size() != 7 || !std::ranges::all_of(*word, isLetter))
        return std::nullopt;
    return word;
}

// Whether a register's answers are wrong in another way than the last time, which is the time to log it.
bool isNews(std::array<uint16_t, 3> const& place, char const* fault)
{
    static std::mutex mutex;
    static std::map<std::array<uint16_t, 3>, char const*> last;
    std::lock_guard const lock(mutex);
    return std::exchange(last[place], fault) != fault && fault;
}

// The way to the registers, open for as long as the object lives. Without the access word the processor isn't asked.
class PowerController {
public:
    explicit PowerController(Logger const& logger) : _logger(logger), _accessWord(readAccessWord())
    {
        if (_accessWord)
            _mp.emplace(logger);
    }

    bool isOpen() const { return _mp && *_mp; }

    std::optional<uint16_t> readRegister(uint16_t address, uint8_t bus, uint8_t number, uint8_t check)
    {
        constexpr ZMV::MpChannel::Command readPowerRegister = {114, 57};
        ZMV::MpChannel::Record request(57);
        std::copy(_accessWord->begin(), _accessWord->end(), request.begin() + 12);
        request[20] = address & 0xFF;
        request[21] = address >> 8;
        request[22] = bus;
        request[23] = 2;
        request[24] = 3;
        request[25] = number;
        request[26] = check;

        auto const answer = _mp->send(readPowerRegister, std::move(request));
        if (!answer)
            return std::nullopt;
        auto const& response = *answer;
        char const* fault = nullptr;
        if (readLittleEndian<uint32_t>(response, 8) != 0)
            fault = "Mirel transaction error";
        else if ((response[25] + response[26] + response[27]) & 0xFF)
            fault = "Checksum Error";
        if (isNews({address, bus, number}, fault))
            _logger.error("%s", fault);
        return fault ? std::nullopt : std::optional(readLittleEndian<uint16_t>(response, 25));
    }

private:
    Logger const _logger;
    std::optional<std::string> const _accessWord;
    std::optional<ZMV::MpChannel> _mp;
};

// The controller sits on one of three buses and may be busy for a moment.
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
    auto const check = static_cast<uint8_t>(-(address + reg));
    auto const answer = controller.readRegister(address, bus, reg, check);
    value = answer.value_or(value);
    return answer.has_value();
}
