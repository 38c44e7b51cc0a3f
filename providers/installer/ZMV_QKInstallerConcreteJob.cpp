#include "ZMV_QKInstallerConcreteJob.h"

#include "hostTime.h"
#include "refuse.h"
#include "validText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <system_error>

using namespace CmpiCpp;
using namespace std::chrono_literals;

namespace ZMV {

namespace {

constexpr std::chrono::seconds timeBeforeRemoval = 15min;

// The beginning of a text, which cuts no character in two.
std::string beginningOf(std::string_view text, size_t longest)
{
    auto end = std::min(longest, text.size());
    while (end < text.size() && (text[end] & 0xC0) == 0x80)
        --end;
    return std::string(text.substr(0, end));
}

// With their ends; what is longer than a line may be goes on in the next one.
std::vector<std::string> linesOf(std::istream& file, size_t longest)
{
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) {
        auto const isWhite = [](char each) { return each >= '\t' && each <= '\r'; };
        std::ranges::replace_if(line, isWhite, ' ');
        auto const text = validText(line) + (file.eof() ? "" : "\n");
        for (size_t told = 0; told < text.size(); told += lines.back().size())
            lines.push_back(beginningOf(std::string_view(text).substr(told), longest));
    }
    return lines;
}

} // namespace

ZMV_QKInstallerConcreteJob::ZMV_QKInstallerConcreteJob(Publisher const& by, uint32_t number, InstallRequest request,
                                                       CmpiContext const& context)
    : IdentifiedElement(by, "ZMV_QKInstallerConcreteJob", "VRT:" + std::to_string(number)),
      _request(std::move(request)),
      _begin(host::now())
{
    try {
        _installation = std::make_unique<Installation>(_logger, context, _request);
    } catch (std::system_error const&) {
        end(State::exception, {downloadFailed, "Failed to create thread"});
    }
}

ZMV_QKInstallerConcreteJob::~ZMV_QKInstallerConcreteJob()
{
    _installation.reset();
    _request.files.removeResults();
}

void ZMV_QKInstallerConcreteJob::addProperties(CmpiInstance& instance) const
{
    auto const broker = ZMVUtil::broker();
    addEach(instance, {"Name", "ElementName", "Description", "Caption"},
            "Job for execution of Flash Parcel " + maskCredentials(_request.address));
    instance.addProperty("DeleteOnCompletion", true);
    instance.addProperty("TimeBeforeRemoval", makeCmpiDateTime(broker, timeBeforeRemoval / 1us, true));
    instance.addProperty("StartTime", makeCmpiDateTime(broker, _startTime));
    instance.addProperty("PercentComplete", percentComplete());
    instance.addProperty("JobState", static_cast<uint16_t>(_state));

    std::vector<ElementStatus> statuses = {status()};
    instance.addProperty("Status", opstatusToString(statuses[0].status));
    if (!isActive()) {
        instance.addProperty("ErrorCode", static_cast<uint16_t>(_outcome.code));
        instance.addProperty("ErrorDescription", _outcome.text);
        statuses.push_back({operationalStatus::complete, "Job has completed"});
    }
    addOperationalStatus(instance, statuses);
}

ElementStatus ZMV_QKInstallerConcreteJob::status() const
{
    switch (_state) {
    case State::running: return {operationalStatus::ok, "Job is running"};
    case State::completed: return {operationalStatus::ok, "Job has completed normally"};
    case State::terminated:
    case State::killed: return {operationalStatus::error, "The job did not complete normally and job was canceled"};
    case State::exception: break;
    }
    return {operationalStatus::error, "The job did not complete normally and an error has occurred"};
}

uint16_t ZMV_QKInstallerConcreteJob::percentComplete() const
{
    if (!isActive())
        return 100;
    auto const passed = (host::now() - _begin).count();
    auto const expected = _request.expectedSeconds;
    return expected <= 0 ? 0 : passed < expected ? passed * 100 / expected : 99;
}

bool ZMV_QKInstallerConcreteJob::isExpired() const
{
    return !isActive() && host::now() - _end > timeBeforeRemoval;
}

void ZMV_QKInstallerConcreteJob::manageDynamic(Pass&)
{
    using Phase = Installation::Phase;
    if (!isActive())
        return;
    auto const phase = _installation->phase();
    if (phase == Phase::downloading)
        return;
    _downloaded = true;
    marker::remove(marker::downloadDone);
    if (phase == Phase::installing)
        return;
    marker::remove(marker::executionDone);
    if (phase == Phase::cancelled)
        end(_stateWhenStopped, {cancelledByUser, "Canceled by user"});
    else
        end(_installation->outcome().code == 0 ? State::completed : State::exception, _installation->outcome());
    _installation.reset();
}

void ZMV_QKInstallerConcreteJob::end(State state, Outcome const& outcome)
{
    if (outcome.code == 0)
        _logger.info("%s has succeeded", instanceId().c_str());
    else
        _logger.error("%s has failed: %d %s", instanceId().c_str(), outcome.code, outcome.text.c_str());
    _state = state;
    _outcome = {outcome.code, beginningOf(validText(outcome.text), 127)};
    _end = host::now();
    _request.lock.reset();
}

void ZMV_QKInstallerConcreteJob::invokeMethod(CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result)
{
    bool const changesState = method == "RequestStateChange";
    if (in.getArgCount() != (changesState ? 1 : 0)) {
        _logger.error("Incorrect number of arguments in %s()", method.c_str());
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    if (changesState)
        result.deliver(changeState(readArgument<uint16_t>(_logger, in, "RequestedState", "RequestStateChange")));
    else if (method == "GetDetailedStatus")
        deliverFile(result, "DetailedStatus", _request.files.status, 255);
    else
        deliverFile(result, "DiscoveryData", _request.files.discovery, 127);
}

uint32_t ZMV_QKInstallerConcreteJob::changeState(uint16_t requested)
{
    constexpr uint16_t terminate = 4, kill = 5;
    constexpr uint32_t started = 4096, invalidTransition = 4097, failed = 2;
    if (requested != terminate && requested != kill)
        refuse(_logger, CMPI_RC_ERR_INVALID_PARAMETER,
               "Invalid value for RequestedState parameter in RequestStaetChange()");
    if (!isActive())
        return invalidTransition;
    if (_downloaded)
        return failed;
    if (requested == kill)
        _stateWhenStopped = State::killed;
    _installation->stop();
    return started;
}

void ZMV_QKInstallerConcreteJob::deliverFile(CmpiMethodResult& result, char const* name, std::string const& path,
                                             size_t longest) const
{
    bool const done = _state == State::completed || _state == State::exception;
    std::ifstream file(done ? path : "");
    std::error_code ignored;
    bool const unreadable =
        done && !file && std::filesystem::status(path, ignored).type() != std::filesystem::file_type::not_found;
    result.deliver(name, textArray(file ? linesOf(file, longest) : std::vector<std::string>{""}));
    result.deliver(uint32_t{unreadable ? 4u : 0u});
}

} // namespace ZMV
